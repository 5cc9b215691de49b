#include "ecu/archive/qin_archive.h"

#include <algorithm>

#include "ecu/archive/qin_archive_errors.h"
#include "framework/base/hex.h"
#include "framework/base/narrow_cast.h"
#include "framework/base/text_encoding.h"
#include "framework/models/settings.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/services/digests.h"
#include "setup/sensors/function_table.h"

namespace quorcom {

using quor::String;
using quor::TaggedNumber;

namespace {

constexpr const char* defaultSignatureKey = "7c1e5ab9d04f83266be2917a3dc8f045";
constexpr uint32_t longestArchiveText = 0x8000000;

} // namespace

std::array<uint8_t, 16> keyFromSetting(const char* setting, const char* defaultDigits) {
    const auto key =
        quor::fromHex16(quor::appSettings().getValue(setting, defaultDigits).toString().toUtf8());
    if (!key)
        throw quor::ArchiveException(
            quor::translate("The setting %0 needs 32 hexadecimal digits").arg(setting));
    return *key;
}

QinArchive::QinArchive(const String& path, Mode mode) : mode(mode), path(path) {
    if (isLoading()) buffer = quor::FileStream(path, quor::FileMode::Read).readRest();
}

QinArchive::QinArchive(std::string bytes, QinVersion version)
    : mode(Mode::Load), formatVersion(version), buffer(std::move(bytes)) {}

QinArchive::QinArchive(QinVersion version) : mode(Mode::Store), formatVersion(version) {}

void QinArchive::close() {
    if (!isStoring()) return;
    if (awaitsSignature) buffer.replace(headerSize, signatureSize, computeSignature());
    if (path.empty()) return;
    quor::ReplacingFileStream file(path);
    file.write(buffer);
    file.commit();
}

std::string QinArchive::computeSignature() const {
    std::string signedBytes = buffer;
    signedBytes.erase(headerSize, signatureSize);
    const auto key = keyFromSetting(signatureKeySetting, defaultSignatureKey);
    const auto digest = quor::hmacSha256(std::string(key.begin(), key.end()), signedBytes);
    return {digest.begin(), digest.end()};
}

void QinArchive::readHeader() {
    cursor = 0;
    formatVersion = qinVersionFromHeader(read(headerSize));
    if (!isFrom(QinVersion::V3_31)) return;
    const std::string_view signature = read(signatureSize);
    if (!isIdentityOnly() && signature != computeSignature()) throw QinArchiveSignatureException();
}

void QinArchive::writeHeader() {
    auto header = qinVersionName(formatVersion);
    if (!header) throw QinArchiveVersionNotSupportedException({});
    header->resize(headerSize, ' ');
    write(*header);
    awaitsSignature = isFrom(QinVersion::V3_31);
    if (awaitsSignature) skipReserved(signatureSize);
}

std::string_view QinArchive::readRawHeader() const {
    if (buffer.size() < headerSize) throw quor::ArchiveReadFailException();
    return contents().substr(0, headerSize);
}

void QinArchive::warn(const String& text) const {
    warnings.emit(quor::translate(text));
}

void QinArchive::warn(const String& text, const String& argument) const {
    warnings.emit(quor::translate(text).arg(argument));
}

void QinArchive::warnOfLosses(std::initializer_list<Loss> losses, const String& argument) const {
    for (const Loss& loss : losses)
        if (isStoring() && loss.applies && !isFrom(loss.firstVersion)) warn(loss.warning, argument);
}

std::string_view QinArchive::read(size_t count) {
    if (count > remaining()) throw quor::ArchiveReadFailException();
    if (count == 0) return {};
    return contents().substr(std::exchange(cursor, cursor + count), count);
}

void QinArchive::write(std::string_view bytes) {
    if (cursor > buffer.size()) buffer.resize(cursor);
    buffer.replace(cursor, bytes.size(), bytes);
    cursor += bytes.size();
}

void QinArchive::skipReserved(size_t count) {
    if (isLoading())
        read(count);
    else
        write(std::string(count, '\0'));
}

void QinArchive::padOldRecord(size_t start, size_t size) {
    if (!isFrom(QinVersion::V3_16)) skipReserved(start + size - cursor);
}

void QinArchive::writeTerminatedText(const String& text, size_t size) {
    String shortened = text.Left(size - 1);
    serializePaddedText(shortened, size, quor::codepage::oem);
}

uint64_t QinArchive::exchange(uint64_t bits, size_t size) {
    if (isStoring()) {
        char bytes[sizeof bits];
        for (size_t place = 0; place < size; ++place) bytes[place] = char(bits >> 8 * place);
        write({bytes, size});
        return bits;
    }
    const std::string_view bytes = read(size);
    uint64_t stored = 0;
    for (size_t place = 0; place < size; ++place) stored |= uint64_t(uint8_t(bytes[place])) << 8 * place;
    return stored;
}

uint32_t QinArchive::serializeCount(size_t count) {
    uint32_t stored = quor::narrow_cast<uint32_t>(count);
    serialize(stored);
    if (isLoading() && stored > remaining()) throw quor::ArchiveReadFailException();
    return stored;
}

size_t QinArchive::serializeTextLength(size_t length) {
    uint32_t stored = quor::narrow_cast<uint32_t>(length);
    serialize(stored);
    if (stored > longestArchiveText)
        throw quor::ArchiveException(quor::translate("Archive appears to be corrupted"));
    return stored;
}

void QinArchive::serialize(std::string& utf8) {
    if (!isFrom(QinVersion::V3_23))
        return serializeThrough(String(utf8), [&](const String& text) { utf8 = text.toUtf8(); });
    const size_t length = serializeTextLength(utf8.size());
    if (isLoading())
        utf8 = read(length);
    else
        write(utf8);
}

void QinArchive::serialize(String& text) {
    if (isFrom(QinVersion::V3_23))
        return serializeThrough(text.toUtf8(), [&](const std::string& utf8) { text = String(utf8); });
    const std::string narrow = quor::toAnsi(text.view());
    const size_t length = serializeTextLength(narrow.size());
    bool isWide = false;
    serialize(isWide);
    if (isStoring())
        write(narrow);
    else
        text = isWide ? quor::decodeCodePage(quor::codepage::utf16, read(2 * length))
                      : quor::fromAnsi(read(length));
}

void QinArchive::serializePaddedText(String& text, size_t size, unsigned codePage) {
    if (size == 0) return;
    if (isLoading()) {
        const std::string_view field = read(size);
        text = quor::decodeCodePage(codePage, field.substr(0, field.find('\0')));
        return;
    }
    std::string field = quor::encodeCodePage(codePage, text.view());
    field.resize(size, '\0');
    write(field);
}

void QinArchive::serializeFixedText(String& text, size_t size) {
    serializePaddedText(text, size, quor::codepage::ansi);
}

void QinArchive::serializeLegacyText(String& text, size_t size) {
    if (isFrom(QinVersion::V3_23))
        serialize(text);
    else
        serializePaddedText(text, size, quor::codepage::oem);
}

void QinArchive::serializeOldDataRef(DataRef& dataRef) {
    if (isStoring() && dataRef.size > 2)
        throw quor::ArchiveException(quor::translate(
            "Cannot write old style com code for data references that are larger than 2 bytes"));
    if (isStoring() && dataRef.hasAddress() && dataRef.address > UINT16_MAX)
        warn("Addresses beyond 16 bits cannot be stored in Qin file versions < 3.16");
    uint16_t high = dataRef.address >> 8 & 0xFF, low = dataRef.address & 0xFF, isWide = dataRef.size == 2;
    uint16_t firstReserved = 1, secondReserved = 1;
    serialize(high, low, isWide, firstReserved, secondReserved);
    if (isLoading()) dataRef = {uint32_t((high & 0xFF) << 8 | (low & 0xFF)), isWide ? 2U : 1U};
}

void QinArchive::serialize(DataRef& dataRef) {
    if (isFrom(QinVersion::V3_16))
        serialize(dataRef.address, dataRef.size);
    else
        serializeOldDataRef(dataRef);
    if (isFrom(QinVersion::V3_32))
        serialize(dataRef.extension);
    else if (isLoading())
        dataRef.extension = 0;
    else if (dataRef.extension != 0)
        warn("Address extension can't be stored in QIN versions prior to 3.32");
}

void QinArchive::serialize(quor::units::UnitID& units) {
    if (isFrom(QinVersion::V3_24)) return serialize(units.unit, units.quantity);
    if (isLoading()) units.quantity.clear();
    serializeLegacyText(units.unit, oldUnitsSize);
}

void QinArchive::serialize(std::map<String, String>& texts) {
    std::vector<std::pair<String, String>> entries(texts.begin(), texts.end());
    serializeList(entries, [this](auto& entry) { serialize(entry.first, entry.second); });
    if (isStoring()) return;
    texts.clear();
    for (auto& [key, value] : entries) texts[key] = std::move(value);
}

void QinArchive::serializeFull(TaggedNumber& number) {
    TaggedNumber stored = number;
    serializeAs<uint16_t>(stored.tag);
    const unsigned size = std::min(stored.byteSize(), 8U);
    stored.payload = exchange(stored.payload, size);
    if (isStoring()) return;
    const unsigned unused = 64 - 8 * size;
    number = stored.isSigned() && !stored.isFloating() && size != 0 ? stored << unused >> unused : stored;
}

void QinArchive::serializeAsInt32(TaggedNumber& number) {
    serializeThrough(int32_t(number.convertedTo(TaggedNumber::Int32).payload),
                     [&](int32_t stored) { number = stored; });
}

void QinArchive::serializeAsDouble(TaggedNumber& number) {
    serializeThrough(number.toDouble(), [&](double stored) { number = stored; });
}

void QinArchive::serializeAsFloat(TaggedNumber& number) {
    serializeThrough(float(number.toDouble()), [&](double stored) { number = stored; });
}

void QinArchive::serializeBitmask(uint64_t& mask) {
    if (isStoring() && mask > UINT32_MAX) warn("bitmask value is to large to be stored in archive");
    serializeAs<uint32_t>(mask);
}

void QinArchive::serializeQinBlock(FunctionTable& table) {
    uint16_t count = isLoading() ? 0 : quor::narrow_cast<uint16_t>(table.points.size());
    serialize(count);
    std::vector<int32_t> raws;
    std::vector<float> reals;
    const auto add = [&](const TaggedNumber& raw, const TaggedNumber& real) {
        raws.push_back(int32_t(raw.convertedTo(TaggedNumber::Int32).payload));
        reals.push_back(float(real.toDouble()));
    };
    add(table.rawMinimum, table.realMinimum);
    add(table.rawMaximum, table.realMaximum);
    for (const FunctionTable::Point& point : table.points) add(point.raw, point.real);
    raws.resize(count + 2);
    reals.resize(count + 2);
    for (int32_t& raw : raws) serialize(raw);
    for (float& real : reals) serialize(real);
    if (isLoading()) table = FunctionTable::fromArrays(raws, reals);
}

void QinArchive::serializeQin(FunctionTable& table) {
    const bool isTyped = isFrom(QinVersion::V3_30);
    const auto serializeRaw = [&](TaggedNumber& raw) {
        if (isTyped)
            serializeFull(raw);
        else
            serializeAsInt32(raw);
    };
    const auto serializeReal = [&](TaggedNumber& real) {
        if (isTyped)
            serializeFull(real);
        else
            serializeAsDouble(real);
    };
    if (isFrom(QinVersion::V3_32)) {
        serialize(table.interpolate, table.errorText);
        serializeFull(table.defaultReal);
    }
    if (isFrom(QinVersion::V3_33)) serialize(table.isSigned);
    serializeRaw(table.rawMinimum);
    serializeRaw(table.rawMaximum);
    serializeReal(table.realMinimum);
    serializeReal(table.realMaximum);
    serializeList(table.points, [&](FunctionTable::Point& point) {
        serializeRaw(point.raw);
        serializeReal(point.real);
    });
}

void QinArchive::serializeSharedTable(std::shared_ptr<const FunctionTable>& table,
                                      void (QinArchive::*form)(FunctionTable&)) {
    FunctionTable moved = isLoading() ? FunctionTable() : *table;
    (this->*form)(moved);
    if (isLoading()) table = std::make_shared<FunctionTable>(std::move(moved));
}

} // namespace quorcom
