// TreePacker's "onGround" and "scatter". They run once the whole tree is read, when world positions are known.
#include "engine/content/Scatter.h"
#include "engine/content/TreePacker.h"

namespace engine {

// Starts at the roots with the identity as the space above them, so a root's position counts as a
// world position.
void TreePacker::PlaceOnGround(const SourceText& source, std::span<const std::unique_ptr<Node>> roots) {
    GroundSampler ground;
    if (source.json.Has("ground")) {
        const SourceLocation location = SourceLocation{&source, {}}.At("ground");
        if (!readGround) location.Fail("this program can't read model recipes");
        ground = ReportingAt(location, [&] { return readGround(job, source.json["ground"].ToText()); });
    }
    Scatterer scatterer(std::move(ground));
    for (const auto& root : roots)
        PlaceOnGround(*root, Matrix4(), scatterer);
}

// Goes from parent to child: a snapped position is already part of the space in which the children
// are then snapped. Snapping the parent later would move them off the ground again.
void TreePacker::PlaceOnGround(Node& node, const Matrix4& parentSpace, Scatterer& scatterer) {
    const auto attribute = [&](std::string_view key, auto value) {
        if (node.attributes.Has(key)) engine::ReadField(node.attributes[key], value, *this);
        return value;
    };
    Vector3 position = attribute("position", Vector3());
    if (node.onGround) {
        position = scatterer.Snap(position, parentSpace);
        node.attributes.Set("position", WriteField(position));
    }
    const Matrix4 space = parentSpace * Matrix4::Compose(position, attribute("rotation", Quaternion()),
                                                         attribute("scale", Vector3::One()));
    // Has to come before the loop over the children. The copies join the same list, so the loop
    // also handles their own "onGround" and "scatter", and the list doesn't grow while it is being
    // walked.
    if (node.scatter) {
        for (std::size_t i = 0; i < node.scatter->stored.Size(); ++i)
            job.Attempt([&] { AddScattered(node, i, space, scatterer); });
    }
    for (const auto& child : node.children)
        PlaceOnGround(*child, space, scatterer);
}

// Describes each copy as a table, as a file would, and lets ReadNode turn it into a node. Its
// location is that of the rule, as the copy stands nowhere in a file.
void TreePacker::AddScattered(Node& node, std::size_t ruleIndex, const Matrix4& space, Scatterer& scatterer) {
    const SourceLocation location = node.scatter->location.At(ruleIndex);
    const std::vector<ScatteredCopy> copies = ReportingAt(location, [&] {
        ScatterRule rule;
        engine::ReadField(node.scatter->stored[ruleIndex], rule, *this);
        return scatterer.Apply(rule, space);
    });
    for (const ScatteredCopy& copy : copies) {
        Value object =
            Value::Table({{"position", WriteField(copy.position)}, {"rotation", WriteField(copy.rotation)}});
        if (!copy.templateName.empty()) object.Set("template", copy.templateName);
        if (copy.scale != 1) object.Set("scale", WriteField(Vector3::One() * copy.scale));
        std::unique_ptr<Node> child =
            ReadNode(object, location, *node.scatter->scope, object.Has("template") ? "" : "Point");
        // The number is the copy's place among all children, counted from 1: after two children
        // the first copy gets 3, and a second rule counts on from there.
        child->name += std::to_string(node.children.size() + 1);
        node.children.push_back(std::move(child));
    }
}

}  // namespace engine
