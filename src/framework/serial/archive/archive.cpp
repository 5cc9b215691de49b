#include "framework/serial/archive/archive.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <concepts>
#include <exception>

#include "framework/base/encoded_string.h"
#include "framework/base/narrow_cast.h"
#include "framework/base/numbers.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/streams/replacing_file_stream.h"

namespace quor {

static_assert(std::endian::native == std::endian::little, "Binary archives are little-endian");

namespace {

/// The type in which a binary archive stores a number.
template <class Number>
using Stored = std::conditional_t<std::same_as<Number, bool>, std::uint8_t,
                                  std::conditional_t<std::same_as<Number, long double>, double, Number>>;

/// The type in which a text is parsed, before the result is converted to `Number`.
template <class Number>
using Parsed = std::conditional_t<
    std::floating_point<Number>, std::conditional_t<std::same_as<Number, float>, float, double>,
    std::conditional_t<std::signed_integral<Number>,
                       std::conditional_t<sizeof(Number) == 8, std::int64_t, std::int32_t>,
                       std::conditional_t<sizeof(Number) == 8, std::uint64_t, std::uint32_t>>>;

template <class Number>
std::string textOf(Number value) {
    char text[64];
    const auto end = std::to_chars(std::begin(text), std::end(text), Stored<Number>(value));
    return {text, end.ptr};
}

std::string textOf(char value) {
    return value == 0 ? std::string()
                      : encodeUtf8(std::wstring(1, wchar_t(static_cast<unsigned char>(value))));
}

/// Reads a whole number. Digits after "0x" are its bits.
template <std::integral Number>
std::from_chars_result readNumber(std::string_view digits, Number& number) {
    const char* const end = digits.data() + digits.size();
    if (!digits.starts_with("0x") && !digits.starts_with("0X"))
        return std::from_chars(digits.data(), end, number);
    std::make_unsigned_t<Number> bits{};
    const auto result = std::from_chars(digits.data() + 2, end, bits, 16);
    number = static_cast<Number>(bits);
    return result;
}

template <std::floating_point Number>
std::from_chars_result readNumber(std::string_view digits, Number& number) {
    return std::from_chars(digits.data(), digits.data() + digits.size(), number);
}

/// Returns the digits of a whole number that a script has written as "220.0". Others stay as they are.
std::string_view withoutZeroFraction(std::string_view digits) {
    const size_t point = digits.find('.');
    const bool isWhole = point != std::string_view::npos && point > 0 &&
                         digits.find_first_not_of('0', point + 1) == std::string_view::npos;
    return isWhole ? digits.substr(0, point) : digits;
}

/// Reads a number. Returns nothing for an empty text that people have edited.
template <class Number>
std::optional<Number> numberIn(const std::string& text, bool isOfPeople) {
    if (!isOfPeople) return Number(requireNumber<Parsed<Number>>(text, detectedBase));
    std::string_view digits = trimmed(text);
    if (digits.empty()) return std::nullopt;
    if (digits.starts_with('+')) digits.remove_prefix(1);
    if (std::integral<Number>) digits = withoutZeroFraction(digits);
    Number number{};
    const auto [end, error] = readNumber(digits, number);
    if (error == std::errc::result_out_of_range)
        throw BadStringConversion(translate("%0 is out of range.").arg(String(text)));
    if (error != std::errc() || end != digits.data() + digits.size())
        throw BadStringConversion(translate("\"%0\" is no number.").arg(String(text)));
    return number;
}

template <>
std::optional<bool> numberIn(const std::string& text, bool isOfPeople) {
    if (!isOfPeople) return !text.empty() && requireNumber<bool>(text);
    if (text == "1" || text == "true") return true;
    if (text == "0" || text == "false") return false;
    throw ArchiveException(translate("Invalid boolean value"));
}

template <>
std::optional<char> numberIn(const std::string& text, bool) {
    if (text.empty()) return char(0);
    const Utf8Character first = firstCharacter(text);
    if (first.length != text.size() || first.code > 0xFF)
        throw ArchiveException(translate("Invalid char value"));
    return char(first.code);
}

} // namespace

Archive::Archive(Stream& stream, ArchiveMode mode, TextForm textForm)
    : mode(mode),
      binary(true),
      textForm(textForm),
      stream(&stream),
      exceptionsAtStart(std::uncaught_exceptions()) {}

Archive::Archive(const String& path, ArchiveMode mode)
    : mode(mode), binary(true), exceptionsAtStart(std::uncaught_exceptions()) {
    open(path);
}

Archive::Archive(ArchiveMode mode, NumberTexts numberTexts)
    : mode(mode), binary(false), numberTexts(numberTexts), exceptionsAtStart(std::uncaught_exceptions()) {}

Archive::Archive(const Archive& other)
    : failed(other.failed),
      mode(other.mode),
      binary(other.binary),
      numberTexts(other.numberTexts),
      textForm(other.textForm),
      codePage(other.codePage),
      fileName(other.fileName),
      exceptionsAtStart(std::uncaught_exceptions()) {
    if (binary && !other.inputFile && !other.outputFile) stream = other.stream;
}

Archive::~Archive() {
    finishStoring();
}

void Archive::open(const String& path) {
    fileName = path;
    try {
        if (isLoading()) {
            inputFile = std::make_unique<FileStream>(path, FileMode::Read | FileMode::ShareAll);
            stream = inputFile.get();
        } else {
            outputFile = std::make_unique<ReplacingFileStream>(path);
            stream = outputFile.get();
        }
    } catch (const SystemException& error) {
        throw ArchiveInvalidFileException(
            isLoading() ? String(translate("Failed to open \"%1\" for reading").arg(path))
                        : String(translate("Failed to open \"%1\" for writing: %2")
                                     .arg(path)
                                     .arg(systemErrorText(error.code()))));
    }
}

Stream& Archive::inputStream() const {
    if (!stream || !isLoading()) throw ArchiveException(translate("Attempted to get invalid input stream"));
    return *stream;
}

Stream& Archive::outputStream() const {
    if (!stream || isLoading()) throw ArchiveException(translate("Attempted to get invalid output stream"));
    return *stream;
}

void Archive::finishStoring(const std::function<void(Stream&)>& writeRest) noexcept {
    if (isLoading() || !stream) return;
    Stream& output = *std::exchange(stream, nullptr);
    const auto file = std::move(outputFile);
    if (std::uncaught_exceptions() > exceptionsAtStart) return;
    try {
        if (writeRest) writeRest(output);
        if (file) file->commit();
    } catch (...) {
        try {
            reportError(translate("Failed to write to \"%0\")").arg(fileName));
        } catch (...) {
            // Nothing is left that could handle a listener's failure.
        }
    }
}

RCPtr<ArchiveMemento> Archive::createMemento() const {
    return nullptr;
}

void Archive::readBytes(void* bytes, std::size_t count) {
    try {
        inputStream().read(bytes, std::int64_t(count));
    } catch (const EStreamError&) {
        throw ArchiveReadFailException();
    }
}

void Archive::writeBytes(const void* bytes, std::size_t count) {
    try {
        outputStream().write(bytes, std::int64_t(count));
    } catch (const EStreamError&) {
        throw ArchiveWriteFailException();
    }
}

template <ArchiveNumber Number>
Archive& Archive::serialize(Number& value) {
    if (binary) {
        auto stored = Stored<Number>(value);
        if (isLoading())
            readBytes(&stored, sizeof stored);
        else
            writeBytes(&stored, sizeof stored);
        value = Number(stored);
    } else if (!isLoading()) {
        writeUtf8(textOf(value));
    } else if (const auto text = readUtf8()) {
        value = numberIn<Number>(*text, numberTexts == NumberTexts::OfPeople).value_or(value);
    }
    return *this;
}

template Archive& Archive::serialize(bool&);
template Archive& Archive::serialize(char&);
template Archive& Archive::serialize(signed char&);
template Archive& Archive::serialize(unsigned char&);
template Archive& Archive::serialize(short&);
template Archive& Archive::serialize(unsigned short&);
template Archive& Archive::serialize(int&);
template Archive& Archive::serialize(unsigned&);
template Archive& Archive::serialize(long&);
template Archive& Archive::serialize(unsigned long&);
template Archive& Archive::serialize(long long&);
template Archive& Archive::serialize(unsigned long long&);
template Archive& Archive::serialize(float&);
template Archive& Archive::serialize(double&);
template Archive& Archive::serialize(long double&);

Archive& Archive::serialize(String& value) {
    if (!isLoading())
        writeString(value);
    else if (auto text = readString())
        value = std::move(*text);
    return *this;
}

Archive& Archive::serialize(std::string& value) {
    if (!isLoading())
        writeUtf8(value);
    else if (auto text = readUtf8())
        value = std::move(*text);
    return *this;
}

Archive& Archive::serialize(std::wstring& value) {
    if (!isLoading())
        writeUtf8(encodeUtf8(value));
    else if (const auto text = readUtf8())
        value = decodeUtf8(*text);
    return *this;
}

std::optional<String> Archive::readString() {
    const auto text = readUtf8();
    return text ? std::optional<String>(*text) : std::nullopt;
}

std::optional<std::string> Archive::readUtf8() {
    return textForm == TextForm::counted ? readCounted() : readEncoded();
}

void Archive::writeUtf8(std::string_view text) {
    if (textForm == TextForm::counted)
        writeCounted(text);
    else
        writeEncoded(text);
}

/// Reads in pieces, since the count in the archive may be wrong, and much too large.
std::string Archive::readBlock(std::uint64_t count) {
    constexpr std::uint64_t piece = 1 << 16;
    std::string bytes;
    while (bytes.size() < count) {
        const std::size_t done = bytes.size();
        bytes.resize(done + std::min(piece, count - done));
        readBytes(bytes.data() + done, bytes.size() - done);
    }
    return bytes;
}

void Archive::writeCounted(std::string_view text) {
    const bool isAscii = std::ranges::none_of(text, [](char byte) { return byte & 0x80; });
    const std::string bytes = isAscii ? std::string(text) : encodeCodePage(codepage::utf16, decodeUtf8(text));
    auto count = narrow_cast<std::uint32_t>(isAscii ? bytes.size() : bytes.size() / 2);
    bool isWide = !isAscii;
    serialize(count).serialize(isWide);
    writeBytes(bytes.data(), bytes.size());
}

std::string Archive::readCounted() {
    std::uint32_t count = 0;
    bool isWide = false;
    serialize(count).serialize(isWide);
    const std::string bytes = readBlock(isWide ? std::uint64_t(count) * 2 : count);
    return encodeUtf8(decodeCodePage(isWide ? codepage::utf16 : codepage::ansi, bytes));
}

void Archive::writeEncoded(std::string_view text) {
    const std::string bytes = EncodeString(String(text), codePage);
    auto length = narrow_cast<std::uint32_t>(bytes.size());
    serialize(length);
    writeBytes(bytes.data(), bytes.size());
}

std::string Archive::readEncoded() {
    constexpr std::uint32_t longestText = 0x8000000;
    std::uint32_t length = 0;
    serialize(length);
    if (length > longestText) throw ArchiveException(translate("Archive appears to be corrupted"));
    String text = DecodeString(readBlock(length), codePage);
    if (!text.empty() && text.Last() == wxUniChar(0)) text.RemoveLast();
    return text.toUtf8();
}

} // namespace quor
