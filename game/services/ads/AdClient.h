#pragma once

#include <string_view>

#include "engine/base/Enum.h"

ENGINE_ENUM(AdResult, Failed, Skipped, Finished)

/// Called on the main thread.
class IAdListener {
public:
    virtual void OnStageAdsReady(std::string_view placementId) = 0;
    virtual void OnStageAdsDidError(std::string_view message) = 0;
    virtual void OnStageAdsDidStart(std::string_view placementId) = 0;
    virtual void OnStageAdsDidFinish(std::string_view placementId, AdResult result) = 0;

protected:
    ~IAdListener() = default;
};

/// The client library of the ad network. It is an optional service: where none is bound, no ads are offered.
class IAdClient {
public:
    virtual ~IAdClient() = default;
    virtual bool IsSupported() const = 0;
    virtual void AddListener(IAdListener& listener) = 0;
    virtual void RemoveListener(IAdListener& listener) = 0;
    virtual void Initialize(std::string_view gameId) = 0;
    virtual bool IsReady(std::string_view placementId) const = 0;
    virtual void Show(std::string_view placementId) = 0;
};
