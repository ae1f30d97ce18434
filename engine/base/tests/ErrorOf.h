#pragma once

#include <string>

#include "engine/base/Object.h"

/// The message of the Error that the request throws.
std::string ErrorOf(auto request) {
    try {
        request();
    } catch (const engine::Error& error) {
        return error.what();
    }
    return "no error";
}
