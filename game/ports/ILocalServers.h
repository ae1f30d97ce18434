#pragma once

#include <string_view>

/// The servers that the game runs for itself on this machine.
class ILocalServers {
public:
    virtual ~ILocalServers() = default;
    /// Why they can't run, as the key of a question to the player whether to try again; empty when they do.
    virtual std::string_view Failure() const = 0;
    /// Tries again. They are ready once they listen or have failed.
    virtual void Restart() = 0;
    virtual bool IsReady() = 0;
    /// Whether only this game reaches them.
    virtual bool ArePrivate() const = 0;
};
