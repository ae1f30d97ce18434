#pragma once

/// The connection to the room service.
class IRealtimeConnectionService {
public:
    virtual ~IRealtimeConnectionService() = default;
    /// To the region with the lowest ping.
    virtual void ConnectToBestCloudServer() = 0;
};
