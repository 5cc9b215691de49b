#include "ecu/model/table.h"

#include <algorithm>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/qin.h"
#include "framework/base/numbers.h"

namespace quorcom {

TaggedNumber Table::differenceBase(const Dimensions& position, const ICalibration* calibration) const {
    if (!differenceDeposits || position[0] == 0) return 0;
    auto& [stamp, before] = sums.value;
    const CacheStamp now = definition() ? definition()->cacheStamp(calibration) : CacheStamp();
    if (std::exchange(stamp, now) != now || !definition() || before.empty()) before.assign(1, 0);
    const uint32_t count = std::min(position[0], elementCount(calibration));
    while (before.size() <= count)
        before.push_back(before.back() + readRaw({uint32_t(before.size() - 1)}, calibration).value);
    return before[count];
}

bool Table::writeRaw(const TaggedNumber& raw, const Dimensions& position, ByteState state,
                     ICalibration* calibration) const {
    if (!differenceDeposits || !definition()) return ComArray::writeRaw(raw, position, state, calibration);
    CacheStamp expected = definition()->cacheStamp(calibration);
    const bool wereSumsRight = sums.value.stamp == expected;
    const bool isWritten = ComArray::writeRaw(raw, position, state, calibration);
    // If this write was the only change, the sums up to this element still hold.
    ++expected.changes;
    if (wereSumsRight && definition()->cacheStamp(calibration) == expected) {
        sums.value.stamp = expected;
        sums.value.before.resize(std::min(sums.value.before.size(), size_t(position[0]) + 1));
    }
    return isWritten;
}

TaggedNumber Table::toPhysical(const TaggedNumber& raw, const Dimensions& position,
                               const ICalibration* calibration) const {
    const TaggedNumber base = adjustment(position, calibration);
    return conversionFor(calibration).toPhysical(*this, raw, base, position, calibration);
}

TaggedNumber Table::toRaw(const TaggedNumber& value, const Dimensions& position,
                          const ICalibration* calibration) const {
    const TaggedNumber base = adjustment(position, calibration);
    return conversionFor(calibration).toRaw(*this, value, base, position, calibration);
}

bool Table::isAxisTable() const {
    if (!knownAsAxisTable) knownAsAxisTable = definition() && definition()->isAxisTable(*this);
    return *knownAsAxisTable;
}

bool Table::hasIndirectAxis() const {
    return axis().settings().channelOptionIndex != -1 || axis().settings().tableOptionIndex != -1;
}

bool Table::isInvertedLookup(const ICalibration*) const {
    const String name = "invert_lookup";
    return hasAttribute(name) ? quor::stringToBool(attribute(name)).value_or(true) : isAxisTable();
}

void Table::resetConversionCache() {
    knownAsAxisTable.reset();
    ComArray::resetConversionCache();
    const String optionName = attribute("axis_x_param_cc");
    if (optionName.empty() || !definition()) return;
    const QinItem* const option = definition()->table(ItemKind::Option).firstNamed(optionName);
    axis().setChannelOptionIndex(option ? option->index() : -1);
}

void Table::serializeDifferenceFlag(QinArchive& archive) {
    if (archive.isFrom(QinVersion::V3_35))
        archive.serialize(differenceDeposits);
    else if (archive.isLoading())
        differenceDeposits = false;
    else if (differenceDeposits)
        archive.warn("DIFFERENCE deposits cannot be stored in Qin file versions < 3.35");
}

void Table::serialize(QinArchive& archive) {
    ComArray::serialize(archive);
    axis().serialize(archive);
    serializeDifferenceFlag(archive);
}

void Table::serializeQin(QinArchive& archive) {
    ComArray::serializeQin(archive);
    serializeDifferenceFlag(archive);
}

void Table::serializeOwnFields(QinArchive& archive) {
    axis().serializeCompact(archive, Axis::RecordWidth::Narrow);
    axis().serializeUserScalarIndex(archive);
}

void Table::writeOwnFixedFields(QinArchive& archive) {
    axis().serializeCompact(archive, Axis::RecordWidth::Narrow);
    writeUserScalarIndexes(archive);
}

} // namespace quorcom
