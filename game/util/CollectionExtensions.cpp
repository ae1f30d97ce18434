#include "game/util/CollectionExtensions.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

using namespace engine;

namespace CollectionExtensions {

void ReportMissing(std::string_view key) {
    LogError("Dictionary parsing error. No value with key '{0}'", key);
}
void ReportWrongKind(std::string_view key, const Value& value, std::string_view expected) {
    LogError("Dictionary parsing error. Value with key '{0}' is {1}, {2} expected.", key, value.GetKind(),
             expected);
}

std::optional<std::string> StringFromRealtimeBytes(std::span<const std::byte> bytes, std::size_t& index) {
    const auto rest = bytes.subspan(std::min(index, bytes.size()));
    index = bytes.size();
    std::uint32_t length = 0;
    for (std::size_t i = 0; i < 4 && i < rest.size(); ++i)
        length = length << 8 | std::to_integer<std::uint32_t>(rest[i]);
    if (rest.size() < 4 || length > rest.size() - 4) {
        LogError("Exception: a text of {0} bytes ends too early", length);
        return std::nullopt;
    }
    const std::string text(reinterpret_cast<const char*>(rest.data()) + 4, length);
    if (FindInvalidUtf8(text) != std::string::npos) {
        LogError("Exception: a text of {0} bytes is no UTF-8", length);
        return std::nullopt;
    }
    index = bytes.size() - rest.size() + 4 + length;
    return text;
}

}  // namespace CollectionExtensions
