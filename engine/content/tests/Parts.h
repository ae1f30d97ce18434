// Classes that the test content names.
#pragma once

#include "engine/base/ActionList.h"
#include "engine/base/Inline.h"
#include "engine/content/Template.h"
#include "engine/scene/Layers.h"

class Paint : public engine::Asset {
    ENGINE_CLASS(Paint)
public:
    engine::Color color;
    std::shared_ptr<Paint> base;
    // Set by OnLoad, so it tells whether that has run for this paint.
    bool isMixed = false;
    // Counts the OnLoad calls of all paints and isn't reset here, so a test should compare it with
    // an earlier value.
    static inline int made = 0;

protected:
    void OnLoad() override {
        isMixed = true;
        ++made;
    }
};

// "box.paints" names its paints, one a line, which others find as "box:NAME".
class PaintBox : public engine::Asset {
    ENGINE_CLASS(PaintBox)
public:
    std::shared_ptr<engine::Asset> Part(std::string_view name) const override;
    std::vector<std::shared_ptr<Paint>> paints;
};

class Wheel : public engine::Component {
    ENGINE_CLASS(Wheel)
public:
    float radius = 0.5f;
    engine::Handle<Wheel> partner;
};

// A base without fields, so that an Inline field has a derived class such as Gyro to hold.
class Stabilizer : public engine::Object {
    ENGINE_CLASS(Stabilizer)
};
class Gyro : public Stabilizer {
    ENGINE_CLASS(Gyro)
public:
    int turns = 0;
    engine::Handle<engine::SceneObject> axis;
};

struct Magazine {
    ENGINE_RECORD(Magazine)
    int shells = 0;
    engine::Handle<engine::SceneObject> place;
};

class Gun : public engine::Component {
    ENGINE_CLASS(Gun)
public:
    // Adds to what is loaded: a gun with 2 that gets Load(7) has 9.
    void Load(int count) { loaded += count; }
    void Fire() { --loaded; }

    int loaded = 0;
    std::string name;
    engine::LayerMask hits;
    engine::Handle<engine::SceneObject> barrel;
    std::vector<Magazine> magazines;
    engine::Inline<Stabilizer> stabilizer;
    std::shared_ptr<Paint> paint;
    // Packing refuses a template whose object has no Wheel.
    engine::TemplateOf<Wheel> spareWheel;
    engine::TextKey title;
    // Hands its int to the bound operations, unless a call brings its own argument, as "Load(7)"
    // does.
    engine::ActionList<int> onHit;

    /// "create Gun 5;enable;", of all guns
    static inline std::string log;

protected:
    // Logs the loaded count at creation, which shows whether fields were set before this call.
    void OnCreate() override { log += "create " + GetObject().Name() + " " + std::to_string(loaded) + ";"; }
    void OnEnable() override { log += "enable " + GetObject().Name() + ";"; }
};
