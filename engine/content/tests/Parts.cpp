#include "engine/content/tests/Parts.h"

ENGINE_MEMBERS(Paint, engine::Asset) {
    members.Field("color", &Paint::color);
    members.Field("base", &Paint::base);
}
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
