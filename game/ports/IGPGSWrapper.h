#pragma once

#include <string>

/// The platform's game service.
class IGPGSWrapper {
public:
    virtual ~IGPGSWrapper() = default;
    virtual bool IsSignedIn() const = 0;
    virtual std::string PlayerId() const = 0;
};
