/*
 * Registers the members of the test classes under the names that content uses, and defines how
 * ".paints" files are packed and loaded. PackBox writes the name of each paint, and the loader
 * below reads them back until the bytes end, so both must keep the same format. PaintBox::Part
 * then finds a paint by that name.
 */
#include "engine/content/tests/Parts.h"

#include "engine/content/Packing.h"

ENGINE_MEMBERS(Paint, engine::Asset) {
    members.Field("color", &Paint::color);
    members.Field("base", &Paint::base);
}
// No fields: a box gets its paints from the loader below.
ENGINE_MEMBERS(PaintBox, engine::Asset) {}
ENGINE_MEMBERS(Wheel, engine::Component) {
    members.Field("radius", &Wheel::radius);
    members.Field("partner", &Wheel::partner);
}
ENGINE_MEMBERS(Stabilizer) {}
ENGINE_MEMBERS(Gyro, Stabilizer) {
    members.Field("turns", &Gyro::turns);
    members.Field("axis", &Gyro::axis);
}
ENGINE_MEMBERS(Magazine) {
    members.Field("shells", &Magazine::shells);
    members.Field("place", &Magazine::place);
}
ENGINE_MEMBERS(Gun, engine::Component) {
    members.Field("loaded", &Gun::loaded);
    members.Field("name", &Gun::name);
    members.Field("hits", &Gun::hits);
    members.Field("barrel", &Gun::barrel);
    members.Field("magazines", &Gun::magazines);
    members.Field("stabilizer", &Gun::stabilizer);
    members.Field("paint", &Gun::paint);
    members.Field("spareWheel", &Gun::spareWheel);
    members.Field("title", &Gun::title);
    members.Event("onHit", &Gun::onHit);
    members.Operation("Load", &Gun::Load);
    members.Operation("Fire", &Gun::Fire);
}

// Gives the first paint of that name, or null when the box has none.
std::shared_ptr<engine::Asset> PaintBox::Part(std::string_view name) const {
    for (const auto& paint : paints) {
        if (paint->Name() == name) return paint;
    }
    return nullptr;
}

static void PackBox(engine::PackSource& source, engine::ByteWriter& packed) {
    for (std::string_view rest = source.Text(); !rest.empty();) {
        const std::string_view name = rest.substr(0, rest.find('\n'));
        // The last line may lack its line break: for "red" the length plus one is 4, but only 3
        // characters remain, and removing more than that is undefined.
        rest.remove_prefix(std::min(name.size() + 1, rest.size()));
        // Makes the name known while packing, so that "box:NAME" can be checked before anything is
        // loaded.
        source.AddPart(name);
        packed.AddText(name);
    }
}
static const engine::PackStep boxStep(".paints", PaintBox::Class(), &PackBox);

// The names are decoded once, and the maker keeps its own copy of them, so it doesn't need the
// bytes later. Each call makes a new box with new paints.
static const engine::AssetKind boxes(
    PaintBox::Class(), [](std::span<const std::byte> bytes) -> engine::AssetMaker {
        std::vector<std::string> names;
        for (engine::ByteReader in(bytes); in.Remaining() > 0;)
            names.emplace_back(in.ReadText());
        return [names](engine::References&) {
            auto box = std::make_shared<PaintBox>();
            // The path gives a paint the name that Part compares.
            for (const std::string& name : names)
                box->paints.emplace_back(std::make_shared<Paint>())->SetPath(name);
            return box;
        };
    });
