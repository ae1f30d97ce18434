// What other features need of the chat.
#pragma once

#include <string>
#include <string_view>

/// User text without control characters and surrounding white space; empty when nothing is left or it has more bytes than that.
std::string CleanText(std::string_view text, std::size_t maxBytes);
