/*
 * Passes a tagged number through an archive in either direction with the same calls. The tag goes
 * first, since on loading it decides whether the value is read as a float, a double or an integer.
 */
#include "framework/serial/archive/tagged_number_xml.h"

#include "framework/serial/archive/archive.h"

namespace quor {

namespace {

template <class Floating>
void serializeFloating(Archive& archive, TaggedNumber& number, std::string_view name) {
    auto value = static_cast<Floating>(number.toDouble());
    archive.serializeAttribute(name, value);
    number = value;
}

void serializeInteger(Archive& archive, TaggedNumber& number, std::string_view name) {
    const bool isSigned = number.isSigned() || number.tag == TaggedNumber::None;
    String text = isSigned ? toString(static_cast<int64_t>(number.payload)) : toString(number.payload);
    // The text shows the sign before an integer type is chosen. If the attribute is missing on
    // loading, the payload stays 0.
    if (!archive.serializeAttribute(name, text) || !archive.isLoading()) return;
    if (text.StartsWith(L"-")) {
        int64_t negative = 0;
        archive.serializeAttribute(name, negative);
        // For example, -1 becomes the payload 18446744073709551615, which the cast on storing
        // turns back into -1.
        number.payload = static_cast<uint64_t>(negative);
    } else { // the number may be too large for int64_t
        archive.serializeAttribute(name, number.payload);
    }
}

} // namespace

void serializeAttributes(Archive& archive, TaggedNumber& number, std::string_view valueName,
                         std::string_view tagName, TaggedNumber::Tag untagged) {
    auto tag = static_cast<uint32_t>(archive.isLoading() ? untagged : number.tag);
    archive.serializeAttribute(tagName, tag);
    // The number takes on the tag just loaded, so that the branches below fit the file.
    if (archive.isLoading()) number = TaggedNumber(0, static_cast<TaggedNumber::Tag>(tag));

    if (number.tag == TaggedNumber::Float)
        serializeFloating<float>(archive, number, valueName);
    else if (number.tag == TaggedNumber::Double)
        serializeFloating<double>(archive, number, valueName);
    else
        serializeInteger(archive, number, valueName);
}

} // namespace quor
