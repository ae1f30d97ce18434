#pragma once

/// The connection to the room service.
class IRealtimeConnectionService {
public:
    virtual ~IRealtimeConnectionService() = default;
    /// To the region with the lowest ping.
    virtual void ConnectToBestCloudServer() = 0;
    /// Joins the lobby, or a local room when offline. Does nothing when already connected.
    virtual void ConnectToRealtime() = 0;
    virtual void Disconnect() = 0;
};
