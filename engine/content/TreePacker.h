// Packs templates and scenes: resolves nested templates and overrides (see content/README.md), checks every
// name and turns references into numbers. TreeReader.h describes the packed form.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <vector>

#include "engine/content/PackJob.h"
#include "engine/content/Template.h"

namespace engine {

class Scatterer;

class TreePacker final : private FieldReader {
public:
    explicit TreePacker(PackJob& job) : job(job) {}

    /// Of a template's source or, with "objects", a scene's. Throws an Error when it is invalid.
    Value Pack(const SourceText& source);
    /// A template that has its objects and components, but no fields.
    static std::shared_ptr<Asset> Skeleton(PackJob& job, const SourceText& source);

private:
    struct Node;
    /// What "/" means in a file.
    struct FileScope {
        std::vector<const Node*> nodes;
        bool isScene;
    };
    struct Field {
        std::string name;
        Value stored;
        SourceLocation location;
        const FileScope* scope;
    };
    struct ComponentSource {
        std::string name;  // "Button#2"
        const ClassInfo* info;
        bool enabled = true;
        std::vector<Field> fields;
        SourceLocation location;
    };
    struct Node {
        std::string name;
        Value attributes = Value::Table();  // as they are packed
        std::vector<ComponentSource> components;
        std::map<std::string, SourceLocation, std::less<>> parameters;  // where their targets are declared
        SourceLocation location{};  // where the outermost file describes it
        std::vector<std::unique_ptr<Node>> children;
        bool onGround = false;
        std::optional<Field> scatter;
        const Node* parent = nullptr;
        int index = 0;   // in the packed list
        int number = 0;  // counted with all components before it
        SceneObject* object = nullptr;
    };

    // --- Pass 1: merges templates, mixins, parameters and overrides into a tree of nodes
    std::vector<std::unique_ptr<Node>> ReadFile(const SourceText& source);
    std::unique_ptr<Node> ReadNode(const Value& stored, const SourceLocation& location,
                                   const FileScope& scope, std::string_view name);
    void Apply(const Value& stored, const SourceLocation& location, const FileScope& scope, Node& node);
    void ApplyKey(std::string_view key, const Value& stored, const SourceLocation& location,
                  const FileScope& scope, Node& node);
    void ApplyMixin(std::string_view name, const SourceLocation& location, const FileScope& scope,
                    Node& node);
    void ApplyParameter(const SourceLocation& declared, const Value& stored, const SourceLocation& location,
                        const FileScope& scope, Node& node);
    void ApplyAttribute(std::string_view key, const Value& stored, const SourceLocation& location,
                        Node& node);
    void ApplyComponent(std::string_view name, const Value& stored, const SourceLocation& location,
                        const FileScope& scope, Node& node);
    void ApplyField(std::string_view name, const Value& stored, const SourceLocation& location,
                    const FileScope& scope, ComponentSource& part);
    ComponentSource& FindOrAddComponent(std::string_view name, const SourceLocation& location, Node& node);
    void ApplyChildren(const Value& stored, const SourceLocation& location, const FileScope& scope,
                       Node& node);

    // --- Pass 2: "onGround" and "scatter" (TreePackerScatter.cpp)
    void PlaceOnGround(const SourceText& source, std::span<const std::unique_ptr<Node>> roots);
    void PlaceOnGround(Node& node, const Matrix4& parentSpace, Scatterer& scatterer);
    void AddScattered(Node& node, std::size_t ruleIndex, const Matrix4& space, Scatterer& scatterer);

    // --- Pass 3: flattens the tree, then validates each field and replaces its references by numbers
    void AddPacked(Node& node, const Node* parent);
    void FindObjects(Node& node, SceneObject& object);
    void PackFields(const Node& node);

    Object* FindObject(const Value& reference, const WantedType& wanted) override;
    std::shared_ptr<Asset> FindAsset(const Value& reference, const WantedType& wanted) override {
        return static_cast<FieldReader&>(job).FindAsset(reference, wanted);
    }
    void CheckText(std::string_view key) override { job.CheckText(key); }
    const Node* FindNode(std::string_view path) const;

    PackJob& job;
    std::vector<std::unique_ptr<FileScope>> scopes;
    std::vector<const SourceText*> expanding;  // the stack of nested templates, to detect cycles
    Value packed = Value::List();
    int nextNumber = 0;
    const Node* currentNode = nullptr;  // whose field is being read, and in which file it stands
    const FileScope* currentScope = nullptr;
};

}  // namespace engine
