// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

#include "game/ports/IRealtimeConnectionService.h"

class RealtimeConnectionService : public IRealtimeConnectionService {
public:
    void ConnectToBestCloudServer() override;
};
