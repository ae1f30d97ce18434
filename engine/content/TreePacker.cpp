/*
 * Turns the JSON source of a template or scene into the packed list of objects that TreeReader
 * reads. ReadFile and ReadNode build a tree of Nodes in which templates, mixins, parameters,
 * styles and shorthands are already expanded. AddPacked numbers these nodes and writes them
 * without their fields, and TreeReader makes real objects from that. PackFields then reads each
 * field into those objects, which validates it, while FindObject replaces the names of objects
 * with numbers. The order matters: a field can refer to any object of the tree, so all must exist
 * and have numbers before the first field is read.
 */
#include "engine/content/TreePacker.h"

#include <algorithm>

#include "engine/base/Json.h"
#include "engine/content/AssetLoading.h"
#include "engine/content/FieldsCheck.h"
#include "engine/content/Shorthand.h"
#include "engine/content/TreeReader.h"
#include "engine/scene/Layers.h"

namespace engine {
namespace {

constexpr std::string_view kTemplate = ".template.json";
constexpr std::string_view kScene = ".scene.json";

const PackStep templates(std::string(kTemplate), Template::Class());
const PackStep scenes(std::string(kScene), SceneFile::Class());

std::string ClassOf(std::string_view part) {
    // The part after "#" lets one object hold several components of a class: "Class#2" gives
    // "Class". Without a "#" the whole name is the class.
    return std::string(part.substr(0, part.find('#')));
}

// Cuts the first part off a path "Body/Turret".
std::string_view TakeFirst(std::string_view& path) {
    const std::string_view first = path.substr(0, path.find('/'));
    // "Body/Turret" gives "Body" and leaves "Turret". The last part has no "/" after it, so the
    // minimum keeps the cut within the path, which ends up empty.
    path.remove_prefix(std::min(first.size() + 1, path.size()));
    return first;
}

// The members of a table, but "style" first: the others override what it sets.
std::vector<Value::Member> StyleFirst(const Value& table) {
    std::vector<Value::Member> members(table.Members().begin(), table.Members().end());
    // Stable, so that the other members keep their order, in which later ones can override earlier
    // ones.
    std::ranges::stable_partition(members,
                                  [](const Value::Member& member) { return member.first == "style"; });
    return members;
}

void CheckFields(const Component& component, const SourceLocation& location) {
    try {
        // Only components that implement FieldsCheck have rules of their own. Their errors know no
        // place in the source, so it is added here.
        if (const auto* check = dynamic_cast<const FieldsCheck*>(&component)) check->CheckFields();
    } catch (const Error& error) {
        location.Fail(component.GetClass().name + ": " + error.what());
    }
}

}  // namespace

Value TreePacker::Pack(const SourceText& source) {
    const auto nodes = ReadFile(source);
    // AddPacked copies the attributes of the nodes, so any change to them has to come before it.
    PlaceOnGround(source, nodes);
    for (const auto& node : nodes)
        AddPacked(*node, nullptr);
    // Fields are validated by reading them into real objects.
    const NewTree tree = TreeReader(packed, job).ReadAll();
    // Nodes and roots pair up by index, as AddPacked wrote them in this order. The nodes point
    // into `tree` from here on, so it has to live until PackFields is done.
    for (std::size_t i = 0; i < nodes.size(); ++i)
        FindObjects(*nodes[i], *tree.Roots()[i]);
    for (const auto& node : nodes)
        PackFields(*node);
    // Errors gathered by the attempts above surface here, before a tree with faulty fields could
    // be returned.
    job.ThrowErrors();
    return packed;
}

// Gives the objects and components of a template without their fields, as PackFields isn't called.
// It works with a packer of its own, so the numbers and scopes of a running one don't change. The
// source must be a template: the length of ".template.json" is cut off its name to get the path.
std::shared_ptr<Asset> TreePacker::Skeleton(PackJob& job, const SourceText& source) {
    TreePacker packer(job);
    for (const auto& node : packer.ReadFile(source))
        packer.AddPacked(*node, nullptr);
    auto skeleton = std::make_shared<Template>(TreeReader(packer.packed, job).ReadAll());
    skeleton->SetPath(std::string_view(source.file).substr(0, source.file.size() - kTemplate.size()));
    return skeleton;
}

std::vector<std::unique_ptr<TreePacker::Node>> TreePacker::ReadFile(const SourceText& source) {
    const SourceLocation location{&source, {}};
    // `expanding` lists the files that are being read right now. If A holds B and B holds A, the
    // second visit to A fails here instead of recursing without end.
    if (std::ranges::count(expanding, &source)) location.Fail("this template holds itself");
    expanding.push_back(&source);
    // Held by pointer, because nested calls make `scopes` grow while this reference is in use.
    // Fields keep the address of their scope until PackFields.
    FileScope& scope = *scopes.emplace_back(std::make_unique<FileScope>());
    scope.isScene = source.file.ends_with(kScene);
    std::vector<std::unique_ptr<Node>> nodes;
    if (scope.isScene) {
        for (const auto& [key, value] : source.json.Members()) {
            if (key != "objects" && key != "ground")
                location.At(key).Fail("a scene has only \"objects\" and \"ground\"");
        }
        const auto& objects = source.json["objects"];
        // Each object is attempted on its own, so an error in one doesn't keep the others from
        // being checked.
        for (std::size_t i = 0; i < objects.Size(); ++i)
            job.Attempt(
                [&] { nodes.push_back(ReadNode(objects[i], location.At("objects").At(i), scope, "")); });
    } else {
        // "velloa2/vehicles/07/hull.template.json" names its root "hull". Without a folder rfind
        // gives npos, and adding 1 wraps it to 0, the start of the name.
        std::string_view name = std::string_view(source.file).substr(source.file.rfind('/') + 1);
        name.remove_suffix(kTemplate.size());
        nodes.push_back(ReadNode(source.json, location, scope, name));
    }
    // FindNode starts here for names with a leading "/". The pointers stay valid when a caller
    // moves the nodes into another tree, since only their owners change.
    for (const auto& node : nodes)
        scope.nodes.push_back(node.get());
    expanding.pop_back();
    return nodes;
}

// Builds an object in layers: first the tree of its "template", then the given name, then its own
// keys, which override both. `name` is the file's name for the root of a template and empty
// otherwise; a child without a "name" thus keeps the name of its template's root.
std::unique_ptr<TreePacker::Node> TreePacker::ReadNode(const Value& stored, const SourceLocation& location,
                                                       const FileScope& scope, std::string_view name) {
    if (!stored.IsTable()) location.Fail("an object is {...}");
    std::unique_ptr<Node> node;
    if (stored.Has("template")) {
        const std::string file(stored["template"].ToText());
        const SourceText* const source = job.FindSource(file + std::string(kTemplate), location.source->file);
        if (!source) location.At("template").Fail("there is no template " + file);
        // A template file yields exactly one node, its root.
        node = std::move(ReadFile(*source).front());
    } else {
        node = std::make_unique<Node>();
    }
    if (!name.empty()) node->name = name;
    Apply(stored, location, scope, *node);
    if (node->name.empty()) location.Fail("an object needs a \"name\"");
    return node;
}

void TreePacker::Apply(const Value& stored, const SourceLocation& location, const FileScope& scope,
                       Node& node) {
    // Errors about the object as a whole point to the place that changed it last, not to the
    // template it came from.
    node.location = location;
    for (const Value::Member& member : StyleFirst(stored)) {
        // ReadNode has already expanded the template, as the base that these keys override.
        if (member.first != "template")
            job.Attempt(
                [&] { ApplyKey(member.first, member.second, location.At(member.first), scope, node); });
    }
}

// The order of the cases decides which meaning wins. A parameter hides a rectangle shorthand or an
// attribute of the same name, but can't replace keys such as "children" that are tested before it.
void TreePacker::ApplyKey(std::string_view key, const Value& stored, const SourceLocation& location,
                          const FileScope& scope, Node& node) {
    if (key == "components") {
        if (!stored.IsTable()) location.Fail("components are {\"Class\": {...}, ...}");
        for (const Value::Member& member : stored.Members())
            job.Attempt(
                [&] { ApplyComponent(member.first, member.second, location.At(member.first), scope, node); });
    } else if (key == "children") {
        ApplyChildren(stored, location, scope, node);
    } else if (key == "mixin") {
        // A single name is treated as a list of one. Mixins are applied in order, so a later one
        // overrides an earlier one.
        const Value mixins = stored.IsList() ? stored : Value::List({stored});
        for (const Value& mixin : mixins.Items())
            ApplyMixin(mixin.ToText(), location, scope, node);
    } else if (key == "onGround") {
        ReportingAt(location, [&] { engine::ReadField(stored, node.onGround, *this); });
    } else if (key == "scatter") {
        if (!stored.IsList()) location.Fail("\"scatter\" is a list of rules");
        // Kept unread, with the place and scope needed to resolve its names later.
        node.scatter = Field{"scatter", stored, location, &scope};
    } else if (key == "parameters") {
        if (!stored.IsTable()) location.Fail("parameters are {\"name\": \"Child:Class.field\", ...}");
        // Only the place of the declaration is kept; ApplyParameter reads the targets from there.
        // Parameters stay with the node, so an object built on the template can set them as keys,
        // and declaring one again replaces it.
        for (const auto& [name, targets] : stored.Members())
            node.parameters.insert_or_assign(name, location.At(name));
    } else if (const auto parameter = node.parameters.find(key); parameter != node.parameters.end()) {
        ApplyParameter(parameter->second, stored, location, scope, node);
    } else if (const auto rect = ReportingAt(location, [&] { return ExpandRectShorthand(key, stored); })) {
        // Goes the way of a written component, so it changes only the fields it gives and adds the
        // rectangle if there is none.
        ApplyComponent("UIRect", *rect, location, scope, node);
    } else {
        ApplyAttribute(key, stored, location, node);
    }
}

// Applies the keys of another file to a node that already exists, without making a node for it.
// Errors point into the mixin's file, but the scope stays that of the user, so a name with a
// leading "/" starts at the top of the file that uses the mixin.
void TreePacker::ApplyMixin(std::string_view name, const SourceLocation& location, const FileScope& scope,
                            Node& node) {
    const SourceText* const source =
        job.FindSource(std::string(name) + std::string(kTemplate), location.source->file);
    if (!source) location.Fail("there is no template " + std::string(name));
    // Mixins therefore can't form a chain or a circle. Their children may still use templates.
    if (source->json.Has("template") || source->json.Has("mixin"))
        location.Fail("a mixin can't build on another template");
    Apply(source->json, {source, {}}, scope, node);
}

// The value keeps its own source location and scope, so the names in it mean what they mean where it is written.
void TreePacker::ApplyParameter(const SourceLocation& declared, const Value& stored,
                                const SourceLocation& location, const FileScope& scope, Node& node) {
    const Value targets = declared.Stored().IsList() ? declared.Stored() : Value::List({declared.Stored()});
    for (const Value& target : targets.Items()) {
        const std::string_view text = target.ToText();
        // The dot is looked for after the colon only, so dots in the names of children don't
        // count. In "Body:Image.color" the colon is at 4 and the dot at 10: the object is "Body",
        // the component "Image" and the field "color".
        const std::size_t colon = text.find(':'), dot = text.find('.', colon);
        // ":key" is refused: on the object itself a target has to name a component's field.
        if (colon == text.npos || (colon == 0 && dot == text.npos))
            declared.Fail("a parameter's target is \"Child:Class.field\", \":Class.field\" or \"Child:key\"");
        Node* owner = &node;
        // Walks down by the names of children, one level for each part. An empty path, as in
        // ":Class.field", stays at the node itself.
        for (std::string_view path = text.substr(0, colon); !path.empty();) {
            const std::string_view name = TakeFirst(path);
            const auto child =
                std::ranges::find(owner->children, name, [](const auto& child) { return child->name; });
            if (child == owner->children.end()) declared.Fail("there is no object " + std::string(name));
            owner = child->get();
        }
        const std::string_view name = text.substr(0, dot).substr(colon + 1);
        // "Body:scale" has no dot and sets a key of the child. That key may be a parameter of the
        // child in turn, which passes the value further down.
        if (dot == text.npos)
            ApplyKey(name, stored, location, scope, *owner);
        else
            ApplyField(text.substr(dot + 1), stored, location, scope,
                       FindOrAddComponent(name, declared, *owner));
    }
}

void TreePacker::ApplyAttribute(std::string_view key, const Value& stored, const SourceLocation& location,
                                Node& node) {
    // The argument only serves as a sample of the wanted type. Reading the stored value into it
    // raises an error at `location` when the kinds don't match.
    const auto check = [&](auto value) {
        ReportingAt(location, [&] { engine::ReadField(stored, value, *this); });
        return value;
    };
    if (key == "name") {
        node.name = check(std::string());
        // Both characters separate the parts of a reference, so FindObject couldn't reach an
        // object with one in its name.
        if (node.name.find_first_of("/:") != node.name.npos) location.Fail("no \"/\" or \":\" in a name");
        return;
    }
    if (key == "layer" && stored.IsText()) {
        const int layer = LayerByName(stored.ToText());
        if (layer < 0) location.Fail("there is no layer " + std::string(stored.ToText()));
        // A layer's name is packed as its number. A layer that is written as a number is checked
        // below for having a name.
        node.attributes.Set(key, layer);
        return;
    }
    if (key == "layer" && LayerName(check(0)).empty()) location.Fail("there is no such layer");
    if (key == "tag")
        check(std::string());
    else if (key == "layer")
        check(0);
    else if (key == "active" || key == "static")
        check(false);
    else if (key == "position" || key == "scale")
        check(Vector3());
    else if (key == "rotation")
        check(Quaternion());
    else
        location.Fail("an object has no \"" + std::string(key) + "\"");
    // The value is stored as written; the checks above only read it.
    node.attributes.Set(key, stored);
}

void TreePacker::ApplyComponent(std::string_view name, const Value& stored, const SourceLocation& location,
                                const FileScope& scope, Node& node) {
    if (stored.IsNone()) {
        // An object can drop a component that it inherited from a template. When nothing was
        // erased, the name is a mistake.
        if (!std::erase_if(node.components, [&](const ComponentSource& part) { return part.name == name; }))
            location.Fail("there is no such component to take away");
        return;
    }
    if (!stored.IsTable()) location.Fail("a component is {\"field\": ...}");
    // The reference points into node.components and is good only until a component is added or
    // removed. ApplyField changes nothing but the part itself, so it holds for the whole loop.
    ComponentSource& part = FindOrAddComponent(name, location, node);
    for (const Value::Member& field : StyleFirst(stored))
        job.Attempt([&] { ApplyField(field.first, field.second, location.At(field.first), scope, part); });
}

TreePacker::ComponentSource& TreePacker::FindOrAddComponent(std::string_view name,
                                                            const SourceLocation& location, Node& node) {
    // Compares the whole name, so "Class" and "Class#2" are two components, and writing either one
    // again changes the existing one.
    if (const auto part = std::ranges::find(node.components, name, &ComponentSource::name);
        part != node.components.end())
        return *part;
    const ClassInfo* const info = ClassInfo::Find(ClassOf(name));
    // A class without `make`, which can't be instantiated, is refused here, as TreeReader has to
    // create the component.
    if (!info || !info->Is(Component::Class()) || !info->make)
        location.Fail("there is no component class " + ClassOf(name));
    // The rectangle is enabled before the components that use it, in whatever order they are written.
    const auto at = name == "UIRect" ? node.components.begin() : node.components.end();
    return *node.components.insert(at, ComponentSource{std::string(name), info, true, {}, location});
}

void TreePacker::ApplyField(std::string_view name, const Value& stored, const SourceLocation& location,
                            const FileScope& scope, ComponentSource& part) {
    if (name == "enabled") {
        if (stored.GetKind() != Value::Kind::Bool) location.Fail("\"enabled\" is true or false");
        part.enabled = stored.ToBool();
    } else if (name == "class") {
        const ClassInfo* const derived = ClassInfo::Find(stored.ToText());
        if (!derived || !derived->Is(*part.info) || !derived->make)
            location.Fail("\"class\" names a component class that derives from " + part.info->name);
        // Only the class changes. The part keeps its name, so later overrides and references still
        // find it under the old one.
        part.info = derived;
    } else if (name == "style" && !part.info->Field(name)) {
        // Reached only when the class has no field of its own called "style". The style's members
        // are applied like written fields, with their places in the theme for errors.
        const SourceLocation style = job.FindInTheme("styles", stored.ToText(), location);
        // Without this, styles that name each other would recurse without end.
        if (style.Stored().Has("style")) style.Fail("a style can't have a style");
        for (const auto& [key, value] : style.Stored().Members())
            ApplyField(key, value, style.At(key), scope, part);
    } else {
        const Value value =
            part.info->Event(name) ? ReportingAt(location, [&] { return ExpandCalls(stored); }) : stored;
        // A later value replaces the whole earlier one; they aren't merged. It moves to the end,
        // so PackFields reads the fields in the order in which they were last set.
        std::erase_if(part.fields, [&](const Field& field) { return field.name == name; });
        // Copied because FindObject writes numbers over the names in it. A template used twice
        // would otherwise pass the numbers of its first use on to the second.
        part.fields.push_back({std::string(name), value.Copy(), location, &scope});
    }
}

void TreePacker::ApplyChildren(const Value& stored, const SourceLocation& location, const FileScope& scope,
                               Node& node) {
    if (!stored.IsList()) location.Fail("children are [{...}, ...]");
    // Only those that were inherited from a template are overridden, each once: others may share a name.
    const std::size_t inherited = node.children.size();
    // With two inherited children "Wheel", the first "Wheel" in the list changes the first, the
    // second changes the other, and a third is added as a new child. An entry with a "template" is
    // always new.
    std::vector<bool> changed(inherited);
    for (std::size_t i = 0; i < stored.Size(); ++i) {
        const Value& child = stored[i];
        std::size_t known = 0;
        while (known < inherited && (changed[known] || child.Has("template") ||
                                     node.children[known]->name != child["name"].ToText()))
            ++known;
        if (known < inherited) {
            changed[known] = true;
            Apply(child, location.At(i), scope, *node.children[known]);
        } else {
            job.Attempt([&] { node.children.push_back(ReadNode(child, location.At(i), scope, "")); });
        }
    }
}

// Writes a node before its children, so that a parent's index is known when they need it. `index`
// counts objects only, while `number` counts objects and components together: if a root with two
// components has the number n, these have n + 1 and n + 2, and its first child has n + 3.
void TreePacker::AddPacked(Node& node, const Node* parent) {
    node.parent = parent;
    node.number = nextNumber++;
    Value object = Value::Table();
    if (parent) object.Set("parent", parent->index);
    node.index = static_cast<int>(packed.Size());
    object.Set("name", node.name);
    for (const auto& [key, value] : node.attributes.Members())
        object.Set(key, value);
    Value components = Value::List();
    for (const ComponentSource& part : node.components) {
        // The class comes from `info`, not from the part's name, which may have a "#" or stand for
        // a derived class.
        Value component = Value::Table({{"class", part.info->name}});
        if (!part.enabled) component.Set("enabled", false);
        components.Add(component);
        // FindObject relies on this: component i has the node's number + 1 + i.
        ++nextNumber;
    }
    if (components.Size()) object.Set("components", components);
    packed.Add(object);
    for (const auto& child : node.children)
        AddPacked(*child, &node);
}

// Pairs nodes with objects by position, which works because AddPacked wrote the children in this
// same order.
void TreePacker::FindObjects(Node& node, SceneObject& object) {
    node.object = &object;
    for (std::size_t i = 0; i < node.children.size(); ++i)
        FindObjects(*node.children[i], *object.Children()[i]);
}

void TreePacker::PackFields(const Node& node) {
    Value components = packed[node.index]["components"];
    for (std::size_t i = 0; i < node.components.size(); ++i) {
        const ComponentSource& part = node.components[i];
        Component& component = *node.object->Components()[i];
        // Field offsets count from the start of the whole object but are added to a Component
        // pointer, as in TreeCopier::Copy. With another base in front the two addresses would
        // differ, and fields would be written to the wrong memory.
        if (dynamic_cast<void*>(&component) != static_cast<Object*>(&component))
            part.location.Fail(part.info->name + " must have its component base before all others");
        Value fields = Value::Table();
        bool isComplete = true;
        for (const Field& field : part.fields) {
            // Both tell FindNode where names start. They are set for each field, as fields of one
            // component can come from different files.
            currentNode = &node;
            currentScope = field.scope;
            // "&=" doesn't short-circuit, so the remaining fields are still read after one has
            // failed.
            isComplete &= job.Attempt([&] {
                job.ReadField(field.stored, field.name, &component, *part.info, *this, field.location);
            });
            // Stored after reading, when the names of objects in the value have been replaced by
            // numbers.
            fields.Set(field.name, field.stored);
        }
        job.CheckRequired(
            *part.info, [&](const std::string& name) { return !fields[name].IsNone(); }, node.location);
        // The check sees several fields together, so it would only report follow-up errors if one
        // of them couldn't be read.
        if (isComplete) job.Attempt([&] { CheckFields(component, part.location); });
        Value stored = components[i];
        if (fields.Size()) stored.Set("fields", fields);
    }
    for (const auto& child : node.children)
        PackFields(*child);
}

// Follows a path from the object whose field is being read: "../Turret" goes to its parent and
// then to the child "Turret". An empty path is the object itself. Among children of the same name
// the first is taken.
const TreePacker::Node* TreePacker::FindNode(std::string_view path) const {
    const auto below = [](const auto& nodes, std::string_view name) -> const Node* {
        for (const auto& node : nodes) {
            if (node->name == name) return &*node;
        }
        return nullptr;
    };
    const Node* node = currentNode;
    if (path.starts_with('/')) {
        path.remove_prefix(1);
        // A scene has many roots, so the first part of the path picks one. A template has a single
        // root, so there "/Body" means a child of it.
        node =
            currentScope->isScene ? below(currentScope->nodes, TakeFirst(path)) : currentScope->nodes.front();
    }
    // A missing child, or ".." at a root, gives null and ends the walk. Since AddPacked links
    // parents across files, ".." can lead out of a template into the tree that uses it.
    while (node && !path.empty()) {
        const std::string_view step = TakeFirst(path);
        if (step == "..")
            node = node->parent;
        else if (step != ".")
            node = below(node->children, step);
    }
    return node;
}

Object* TreePacker::FindObject(const Value& reference, const WantedType& wanted) {
    const std::string name = PackJob::ReadName(reference, "the name of an object");
    // An empty name is a reference to nothing and is left as it is.
    if (name.empty()) return nullptr;
    Value& replaced = const_cast<Value&>(reference);  // in our own copy of the source
    const std::size_t colon = name.find(':');
    const Node* const node = FindNode(std::string_view(name).substr(0, colon));
    if (!node) throw Error("there is no object " + name);
    // A name without a colon means the object itself if the field can hold one; otherwise the
    // search below looks for its first fitting component.
    if (colon == name.npos && wanted.fits(*node->object)) {
        replaced = node->number;
        return node->object;
    }
    const std::string wantedName = colon == name.npos ? "" : name.substr(colon + 1);
    // A base class names a component too, unless one has exactly that name.
    const bool isExact =
        std::ranges::find(node->components, wantedName, &ComponentSource::name) != node->components.end();
    // With "Class#2" and a derived class on one object, the name "Class" finds no exact part, so
    // any component that is a "Class" may match.
    const ClassInfo* const base = isExact ? nullptr : ClassInfo::Find(wantedName);
    for (std::size_t i = 0; i < node->components.size(); ++i) {
        const ComponentSource& part = node->components[i];
        Component& component = *node->object->Components()[i];
        if (!wantedName.empty() && part.name != wantedName && !(base && part.info->Is(*base))) continue;
        if (!wanted.fits(component)) continue;
        // For the second component, i = 1, of an object with the number 4 this is 4 + 1 + 1 = 6,
        // as AddPacked counted it.
        replaced = node->number + 1 + static_cast<int>(i);
        return &component;
    }
    throw Error(node->name + " has no fitting component" + (wantedName.empty() ? "" : " " + wantedName));
}

}  // namespace engine
