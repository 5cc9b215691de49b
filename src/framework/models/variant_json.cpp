#include "framework/models/variant_json.h"

#include <cstdint>
#include <limits>
#include <optional>
#include <vector>

#include "framework/base/numbers.h"
#include "framework/serial/json/json_event_reader.h"

namespace quor {

namespace {

/// Returns a 32-bit number if the value fits, so that `Variant::toJson` writes it as a number again.
std::optional<Variant> wholeNumberOf(const std::string& text, int base) {
    if (const auto number = parseNumber<int>(text, base)) return Variant(*number);
    if (const auto number = parseNumber<unsigned>(text, base)) return Variant(*number);
    if (const auto number = parseNumber<uint64_t>(text, base)) return Variant(*number);
    if (const auto number = parseNumber<int64_t>(text, base)) return Variant(*number);
    return std::nullopt;
}

Variant numberOf(const std::string& text) {
    constexpr double infinity = std::numeric_limits<double>::infinity();
    const double tooLarge = text.starts_with('-') ? -infinity : infinity;
    if (text.find('x') != std::string::npos) return wholeNumberOf(text, 16).value_or(tooLarge);
    const bool isWhole = text.find_first_of(".eE") == std::string::npos && text != "-0";
    const std::optional<Variant> whole = isWhole ? wholeNumberOf(text, 10) : std::nullopt;
    return whole ? *whole : Variant(parseNumber<double>(text).value_or(tooLarge));
}

/// Builds a Variant from the reader's events.
class VariantBuilder {
  public:
    explicit VariantBuilder(Variant& result) : places{&result} {}

    void take(JsonEvent event, const JsonEventReader& reader) {
        switch (event) {
            case JsonEvent::BeginObject:
                return begin(VariantMap());
            case JsonEvent::BeginArray:
                return begin(VariantList());
            case JsonEvent::Key:
                places.push_back(&(*places.back()->map())[reader.text()]);
                *places.back() = Variant(); // of two values under one key the last counts
                return;
            case JsonEvent::Value:
                begin(valueOf(reader));
                [[fallthrough]];
            case JsonEvent::EndObject:
            case JsonEvent::EndArray:
                places.pop_back();
        }
    }

  private:
    void begin(Variant value) {
        if (VariantList* const list = places.back()->list()) places.push_back(&list->emplace_back());
        *places.back() = std::move(value);
    }

    static Variant valueOf(const JsonEventReader& reader) {
        switch (reader.scalar()) {
            case JsonScalar::String:
                return String(reader.text());
            case JsonScalar::Number:
                return numberOf(reader.text());
            case JsonScalar::True:
                return true;
            case JsonScalar::False:
                return false;
            case JsonScalar::Null:
                break;
        }
        return Variant();
    }

    std::vector<Variant*> places; // the innermost open value last
};

} // namespace

Variant parseJsonToVariant(std::string_view utf8) {
    Variant result;
    VariantBuilder builder(result);
    JsonEventReader reader([&](JsonEvent event) { builder.take(event, reader); });
    reader.read(utf8);
    return result;
}

} // namespace quor
