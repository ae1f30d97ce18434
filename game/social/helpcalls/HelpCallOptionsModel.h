// UNBUILT: a placeholder, with only what others need of it so far.
#pragma once

/// The rules of calls for help.
class HelpCallOptionsModel {
public:
    bool IsEnabled() const { return false; }
};
