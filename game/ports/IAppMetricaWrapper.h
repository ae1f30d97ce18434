#pragma once

/// What the profile needs of the analytics service.
class IAppMetricaWrapper {
public:
    virtual ~IAppMetricaWrapper() = default;
    virtual void ReportUserProfile() = 0;
};
