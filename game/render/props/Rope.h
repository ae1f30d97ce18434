// What a map may say about a rope. Nothing simulates ropes: they are modelled with their sag.
#pragma once

#include "engine/graphics/Renderer.h"

class RopeAnchor : public engine::Component {
    ENGINE_CLASS(RopeAnchor)
public:
    int numSegments = 5;
    float length = 5;
};

class RopeLine : public engine::Component {
    ENGINE_CLASS(RopeLine)
public:
    float Dt = 0;  // time step, in seconds
    engine::Handle<engine::Renderer> lineRenderer;
};
