#include "ecu/model/ecu_string.h"

#include <algorithm>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/com_type.h"
#include "ecu/model/i_calibration.h"
#include "framework/base/tagged_number_text.h"
#include "framework/base/text_encoding.h"

namespace quorcom {

namespace {

/// The offset of the length in a string's record before V3.15. Numbers have their enumeration's index there.
constexpr size_t oldLengthOffset = 78;

/// Reads and writes a string in old files, where it has the same record as a number.
class ComString : public ModelClass<ComString, ComType> {
  public:
    explicit ComString(const EcuString& string)
        : ModelClass(nullptr, string.name()), length(string.length()) {
        setStorage({.dataRef = string.storage().dataRef, .isSigned = string.storage().isSigned});
        flags.readOnly = string.flags.readOnly;
    }

    uint16_t length;

    ItemKind kind() const override { return ItemKind::Other; }
    void serializeQin(QinArchive& archive) override {
        const size_t start = archive.position();
        serializeRecord(archive);
        if (archive.isFrom(QinVersion::V3_15)) return archive.serialize(length);
        const size_t end = archive.position();
        archive.setPosition(start + oldLengthOffset);
        archive.serialize(length);
        archive.setPosition(end);
    }

  protected:
    void writeOwnFixedFields(QinArchive& archive) override { archive.serialize(length); }
};

void swapPairs(std::vector<uint8_t>& bytes) {
    for (size_t place = 0; place + 1 < bytes.size(); place += 2) std::swap(bytes[place], bytes[place + 1]);
}

} // namespace

void EcuString::setLength(uint16_t length) {
    elements = length;
    updateLayout(nullptr);
}

uint32_t EcuString::dataSize(const ICalibration*) const {
    return uint32_t(std::min<uint64_t>(uint64_t(storage().dataRef.size) * elements, UINT32_MAX));
}

bool EcuString::holdsText() const {
    return !dataRange(nullptr).isEmpty() && storage().dataRef.size <= 2;
}

Reading<String> EcuString::readText(const Dimensions&, const ICalibration* calibration) const {
    calibration = calibrationOr(calibration);
    if (!calibration || !holdsText()) return {};
    const DataRef range = dataRange(calibration);
    std::vector<uint8_t> bytes(range.size);
    calibration->readBytes(range, bytes, {});
    const bool isWide = storage().dataRef.size == 2;
    if (isWide && resolvedEndianMode() == quor::ByteOrder::Big) swapPairs(bytes);
    const std::wstring text = quor::decodeCodePage(isWide ? quor::codepage::utf16 : quor::codepage::utf8,
                                                   std::string(bytes.begin(), bytes.end()));
    return {text.substr(0, text.find(L'\0')),
            calibration->readRaw({range.address, 1, range.extension}).state};
}

bool EcuString::writeText(const String& text, const Dimensions&, ByteState, ICalibration* calibration) const {
    calibration = calibrationOr(calibration);
    if (!calibration || !holdsText()) return false;
    const DataRef range = dataRange(calibration);
    const bool isWide = storage().dataRef.size == 2;
    std::vector<uint8_t> bytes;
    const auto append = [&](wchar_t character) {
        const std::string encoded =
            quor::encodeCodePage(isWide ? quor::codepage::utf16 : quor::codepage::utf8, {&character, 1});
        const bool fits = bytes.size() + encoded.size() <= range.size;
        if (fits) bytes.insert(bytes.end(), encoded.begin(), encoded.end());
        return fits;
    };
    for (const wchar_t character : text.view())
        if (!append(character)) break;
    while (bytes.size() < range.size) append(L' ');
    if (isWide && resolvedEndianMode() == quor::ByteOrder::Big) swapPairs(bytes);
    return calibration->writeBytes(range, bytes, keepState);
}

void EcuString::serialize(QinArchive& archive) {
    EcuObject::serialize(archive);
    archive.serializeThrough(elements, [this](uint16_t length) { setLength(length); });
}

void EcuString::serializeQin(QinArchive& archive) {
    if (archive.isFrom(QinVersion::V3_26)) return serialize(archive);
    ComString record(*this);
    record.serializeQin(archive);
    if (archive.isStoring()) return;
    setName(record.name());
    setDataRef(record.storage().dataRef);
    setSigned(record.storage().isSigned);
    flags.readOnly = record.flags.readOnly;
    setLength(record.length);
}

void EcuString::writeFixedRecord(QinArchive& archive) {
    ComString(*this).writeFixedRecord(archive);
}

} // namespace quorcom
