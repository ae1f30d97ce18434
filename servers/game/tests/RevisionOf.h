/*
 * Cuts the text after the last "revision" key out of a response, up to the next comma or brace.
 * The key must be there.
 */
#pragma once

#include <string>

/// Cheaper than parsing the response.
inline std::string RevisionOf(const std::string& response) {
    constexpr std::string_view kKey = "\"revision\":";
    const std::size_t begin = response.rfind(kKey) + kKey.size();
    return response.substr(begin, response.find_first_of(",}", begin) - begin);
}
