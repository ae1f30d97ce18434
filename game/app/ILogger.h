#pragma once

#include <string_view>

#include "engine/base/Culture.h"
#include "engine/base/Enum.h"
#include "engine/base/Format.h"

namespace VQ {

ENGINE_ENUM(LogLevel, Verbose = 100, Log = 200, Warning = 300, Error = 400, Disable = 999)

/// A named log channel, injected as Named<"http", VQ::ILogger>, or without a name as the default one. It
/// drops messages below its level. Patterns are composite format strings, "{0} of {1}"; an invalid one
/// throws.
class ILogger {
public:
    virtual ~ILogger() = default;

    virtual bool IsVerboseEnabled() const = 0;
    virtual bool IsLogEnabled() const = 0;
    virtual bool IsWarningEnabled() const = 0;
    virtual bool IsErrorEnabled() const = 0;

    virtual void Verbose(std::string_view message) = 0;
    virtual void Log(std::string_view message) = 0;
    virtual void Warning(std::string_view message) = 0;
    virtual void Error(std::string_view message) = 0;

    template <class Arg, class... Args>
    void Verbose(std::string_view pattern, const Arg& arg, const Args&... args) {
        Verbose(Fill(pattern, {arg, args...}));
    }
    template <class Arg, class... Args>
    void Log(std::string_view pattern, const Arg& arg, const Args&... args) {
        Log(Fill(pattern, {arg, args...}));
    }
    template <class Arg, class... Args>
    void Warning(std::string_view pattern, const Arg& arg, const Args&... args) {
        Warning(Fill(pattern, {arg, args...}));
    }
    template <class Arg, class... Args>
    void Error(std::string_view pattern, const Arg& arg, const Args&... args) {
        Error(Fill(pattern, {arg, args...}));
    }

private:
    static std::string Fill(std::string_view pattern, std::initializer_list<engine::FormatArg> args) {
        return engine::FormatOrThrow(engine::Culture::Invariant(), pattern,
                                     std::span(args.begin(), args.size()));
    }
};

}  // namespace VQ
