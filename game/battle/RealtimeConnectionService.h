#pragma once

#include "game/battle/IRealtimeConnectionService.h"

class RealtimeConnectionService : public IRealtimeConnectionService {
public:
    void ConnectToBestCloudServer() override;
};
