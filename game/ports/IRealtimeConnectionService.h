#pragma once

/// The connection to the room service.
class IRealtimeConnectionService {
public:
    virtual ~IRealtimeConnectionService() = default;
    /// To the region with the lowest ping.
    virtual void ConnectToBestCloudServer() = 0;
    /// For play: the client enters the lobby, or offline a room of its own. Harmless when it is connected.
    virtual void ConnectToRealtime() = 0;
    virtual void Disconnect() = 0;
};
