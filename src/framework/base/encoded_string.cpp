#include "framework/base/encoded_string.h"

#include "framework/base/exception.h"
#include "framework/base/text_encoding.h"

namespace quor {

namespace {

bool isSupported(unsigned codePage) {
    return codePage == codepage::utf16 || codePage == codepage::latin1 || codePage == codepage::utf8;
}

} // namespace

std::string EncodeString(const String& text, unsigned codePage) {
    if (text.empty()) return {};
    if (!isSupported(codePage)) throw Exception("Unsupported character encoding in 'EncodeString' function");
    std::string bytes = encodeCodePage(codePage, text.view());
    if (codePage == codepage::utf16)
        bytes.append(2, '\0');
    else if (bytes.back() != '\0')
        bytes += '\0';
    return bytes;
}

String DecodeString(std::string_view bytes, unsigned codePage) {
    if (!isSupported(codePage)) throw Exception("Unsupported character encoding in 'DecodeString' function");
    const bool endsAtZero = codePage != codepage::utf16;
    return decodeCodePage(codePage, endsAtZero ? bytes.substr(0, bytes.find('\0')) : bytes);
}

} // namespace quor
