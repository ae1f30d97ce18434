// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "engine/scene/Component.h"
#include "game/ports/IAppMetricaWrapper.h"

/// No analytics service is connected, so there is nobody to tell.
class AppMetricaWrapper : public engine::Component, public IAppMetricaWrapper {
    ENGINE_CLASS(AppMetricaWrapper)
public:
    void ReportUserProfile() override {}
    void ReportEvent(std::string_view, std::initializer_list<std::string_view>) override {}
};
