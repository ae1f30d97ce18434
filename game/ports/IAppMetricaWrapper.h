#pragma once

#include <initializer_list>
#include <string_view>

/// Tells the analytics services what players do.
class IAppMetricaWrapper {
public:
    virtual ~IAppMetricaWrapper() = default;
    virtual void ReportUserProfile() = 0;
    /// An event of that kind, with the path to what happened: {"EnterName", "yes"}.
    virtual void ReportEvent(std::string_view kind, std::initializer_list<std::string_view> path) = 0;
};
