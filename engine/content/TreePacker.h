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

    /// Of a template's source or, with "objects", a scene's. Throws an Error that tells what is wrong with it.
    Value Pack(const SourceText& source);
    /// A template that has its objects and components, but no fields.
    static std::shared_ptr<Asset> Outline(PackJob& job, const SourceText& source);

private:
    struct Node;
    /// What "/" means in a file.
    struct Top {
        std::vector<const Node*> nodes;
        bool isScene;
    };
    struct Field {
        std::string name;
        Value stored;
        SourcePlace place;
        const Top* top;
    };
    struct Part {
        std::string name;  // "Button#2"
        const ClassInfo* info;
        bool enabled = true;
        std::vector<Field> fields;
        SourcePlace place;
    };
    struct Node {
        std::string name;
        Value attributes = Value::Table();  // as they are packed
        std::vector<Part> parts;
        std::map<std::string, SourcePlace, std::less<>> parameters;  // where their targets are declared
        SourcePlace place{};                                         // where the outermost file describes it
        std::vector<std::unique_ptr<Node>> children;
        bool onGround = false;
        std::optional<Field> scatter;
        const Node* parent = nullptr;
        int index = 0;   // in the packed list
        int number = 0;  // counted with all components before it
        SceneObject* object = nullptr;
    };

    std::vector<std::unique_ptr<Node>> ReadFile(const SourceText& source);
    std::unique_ptr<Node> ReadNode(const Value& stored, const SourcePlace& place, const Top& top,
                                   std::string_view name);
    void Apply(const Value& stored, const SourcePlace& place, const Top& top, Node& node);
    void ApplyKey(std::string_view key, const Value& stored, const SourcePlace& place, const Top& top,
                  Node& node);
    void ApplyMixin(std::string_view name, const SourcePlace& place, const Top& top, Node& node);
    void ApplyParameter(const SourcePlace& declared, const Value& stored, const SourcePlace& place,
                        const Top& top, Node& node);
    void ApplyAttribute(std::string_view key, const Value& stored, const SourcePlace& place, Node& node);
    void ApplyComponent(std::string_view name, const Value& stored, const SourcePlace& place, const Top& top,
                        Node& node);
    void ApplyField(std::string_view name, const Value& stored, const SourcePlace& place, const Top& top,
                    Part& part);
    Part& FindOrAddPart(std::string_view name, const SourcePlace& place, Node& node);
    void ApplyChildren(const Value& stored, const SourcePlace& place, const Top& top, Node& node);

    void PlaceOnGround(const SourceText& source, std::span<const std::unique_ptr<Node>> roots);
    void PlaceOnGround(Node& node, const Matrix4& parentSpace, Scatterer& scatterer);
    void AddScattered(Node& node, std::size_t ruleIndex, const Matrix4& space, Scatterer& scatterer);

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
    std::vector<std::unique_ptr<Top>> tops;
    std::vector<const SourceText*> open;  // files whose templates are being put in
    Value packed = Value::List();
    int parts = 0;
    const Node* currentNode = nullptr;  // whose field is being read, and in which file it stands
    const Top* currentTop = nullptr;
};

}  // namespace engine
