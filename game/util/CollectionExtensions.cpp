/*
 * Holds the parts of the collection helpers that need no template: the error messages behind
 * Extract, the filter for lists of tables, and the reader for length-prefixed text.
 */
#include "game/util/CollectionExtensions.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/util/RealtimeBytes.h"

using namespace engine;

namespace CollectionExtensions {

void ReportMissing(std::string_view key) {
    LogError("Dictionary parsing error. No value with key '{0}'", key);
}
void ReportWrongKind(std::string_view key, const Value& value, std::string_view expected) {
    LogError("Dictionary parsing error. Value with key '{0}' is {1}, {2} expected.", key, value.GetKind(),
             expected);
}

std::vector<Value> TablesIn(const Value& list, std::string_view name) {
    std::vector<Value> tables;
    for (const Value& entry : list.Items()) {
        if (entry.IsTable())
            tables.push_back(entry);
        else
            LogError("An entry of {0} is not an object: {1}", name, ToText(entry));
    }
    return tables;
}

std::string StringFromRealtimeBytes(std::span<const std::byte> bytes, std::size_t& index) {
    const auto length = RealtimeBytes::Take<std::uint32_t>(bytes, index);
    // Comparing with the bytes left avoids a sum of index and length that could wrap. A length of
    // 5 with 3 bytes left throws.
    if (length > bytes.size() - index) throw Error(Format("a text of {0} bytes ends too early", length));
    const std::string text(reinterpret_cast<const char*>(bytes.data()) + index, length);
    if (FindInvalidUtf8(text) != text.npos)
        throw Error(Format("a string of {0} bytes is not valid UTF-8", length));
    // Moved past the text only after both checks, so a rejected text is not skipped.
    index += length;
    return text;
}

}  // namespace CollectionExtensions
