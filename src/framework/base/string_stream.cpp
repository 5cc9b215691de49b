#include "framework/base/string_stream.h"

namespace quor {

StringStream::StringStream(String& target) : std::wostream(nullptr), buffer(target) {
    imbue(std::locale::classic());
    rdbuf(&buffer);
}

StringStream::Buffer::int_type StringStream::Buffer::overflow(int_type character) {
    if (traits_type::eq_int_type(character, traits_type::eof())) return traits_type::not_eof(character);
    target += wxUniChar(traits_type::to_char_type(character));
    return character;
}

std::streamsize StringStream::Buffer::xsputn(const wchar_t* characters, std::streamsize count) {
    target.append(characters, static_cast<size_t>(count));
    return count;
}

} // namespace quor
