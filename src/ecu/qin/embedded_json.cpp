/*
 * Finds JSON among other bytes by feeding a reader until the first bracket is closed again.
 */
#include "ecu/qin/embedded_json.h"

#include "framework/serial/json/json_event_reader.h"

namespace quorcom {

std::string_view leadingJsonValue(std::string_view bytes) {
    quor::JsonEventReader reader([](quor::JsonEvent) {});
    if (!bytes.starts_with('{') && !bytes.starts_with('[')) return {};
    // The first byte opens a level, so the nesting ends at the bracket that closes it. If `feed`
    // returns false or the bytes run out first, the result is empty.
    for (size_t place = 0; place < bytes.size() && reader.feed(bytes[place]); ++place)
        if (!reader.isNested()) return bytes.substr(0, place + 1);
    return {};
}

std::optional<quor::JsonObject> findNamedJsonObject(std::string_view bytes) {
    constexpr std::string_view key = "\"Name\":";
    constexpr size_t nowhere = std::string_view::npos;
    // A brace before the last key has been tried already.
    for (size_t tried = 0, found = bytes.find(key); found != nowhere;
         tried = found, found = bytes.find(key, found + 1)) {
        // Searches only between the previous key and this one; the place found counts from
        // `tried`, which is added back below.
        const size_t brace = bytes.substr(tried, found - tried).rfind('{');
        if (brace == nowhere) continue;
        const std::string_view text = leadingJsonValue(bytes.substr(tried + brace));
        if (!text.empty()) return quor::JsonValue::parse(text).object;
    }
    return std::nullopt;
}

} // namespace quorcom
