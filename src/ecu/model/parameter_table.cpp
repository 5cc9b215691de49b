/*
 * Presents a list of parameters as one table. `parameterFor` turns a position into a parameter,
 * and reading, writing and stepping depend on it, with a fallback for cells that have none. The
 * axis should have as many points as there are indexes, so `setParameterIndexes` sets both.
 */
#include "ecu/model/parameter_table.h"

#include <algorithm>

#include "ecu/archive/qin_archive.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/base/narrow_cast.h"

namespace quorcom {

void ParameterTable::setParameterIndexes(std::vector<int16_t> parameterIndexes) {
    indexes = std::move(parameterIndexes);
    axis.setSize(uint32_t(indexes.size()));
}

const Parameter* ParameterTable::parameterFor(const Dimensions& position) const {
    // A negative cell becomes a huge `size_t`, so the single comparison below rejects it, too. The
    // position is cut to 16 bits first: 65535 turns into -1 and finds nothing.
    const auto cell = size_t(int16_t(position[0]));
    return cell < indexes.size() ? itemAt<Parameter>(definition(), indexes[cell]) : nullptr;
}

ForwardingItem::Source ParameterTable::sourceFor(const Dimensions& position) const {
    return {parameterFor(position)};
}

void ParameterTable::setDefinition(Qin* definition) {
    // The axis is a member and not an item of a list, so it has to be told separately.
    QinItem::setDefinition(definition);
    axis.setDefinition(definition);
}

const MetaObject* ParameterTable::getDependency(int index, const ICalibration* calibration) const {
    // Index 0 belongs to `QinItem`, 1 is the input of the axis, and the cells follow from 2: index
    // 4 is cell 2.
    if (index < 1) return QinItem::getDependency(index, calibration);
    if (index == 1) return axis.inputParameter(calibration);
    return size_t(index - 2) < indexes.size() ? itemAt<Parameter>(definition(), indexes[index - 2]) : nullptr;
}

bool ParameterTable::isWritable(const ICalibration* calibration) const {
    // One writable parameter is enough. `writeRaw` can still fail for other cells.
    return std::ranges::any_of(indexes, [&](int index) {
        const Parameter* const parameter = itemAt<Parameter>(definition(), index);
        return parameter && parameter->isWritable(calibration);
    });
}

Reading<TaggedNumber> ParameterTable::readRaw(const Dimensions& position,
                                              const ICalibration* calibration) const {
    const Parameter* const parameter = parameterFor(position);
    // `position` has served to choose the cell; the parameter itself is read at its default
    // position.
    return parameter ? parameter->readRaw(defaultPosition, calibration) : Reading<TaggedNumber>();
}

bool ParameterTable::writeRaw(const TaggedNumber& raw, const Dimensions& position, ByteState state,
                              ICalibration* calibration) const {
    const Parameter* const parameter = parameterFor(position);
    return parameter && parameter->writeRaw(raw, defaultPosition, state, calibration);
}

TaggedNumber::Tag ParameterTable::rawType(const ICalibration* calibration) const {
    return parameterFor(defaultPosition) ? ForwardingItem::rawType(calibration) : TaggedNumber::Double;
}

TaggedNumber ParameterTable::stepRaw(const TaggedNumber& raw, int steps, const Dimensions& position,
                                     const ICalibration* calibration) const {
    return parameterFor(position) ? ForwardingItem::stepRaw(raw, steps, position, calibration)
                                  : raw.stepped(steps);
}

void ParameterTable::serializeQin(QinArchive& archive) {
    serializeName(archive, 64);
    // When saving, this is the number of cells to write; when loading, the archive's count
    // replaces it.
    auto count = quor::narrow_cast<uint16_t>(indexes.size());
    if (archive.isFrom(QinVersion::V3_23)) {
        axis.serialize(archive);
        archive.serialize(count);
    } else {
        // Older archives hold just these fields of the axis. They pass through a copy, which is
        // handed back only when loading.
        Axis::Settings settings = axis.settings();
        archive.serialize(settings.start, settings.step, count);
        if (archive.isFrom(QinVersion::V3_15))
            archive.serialize(settings.tableOrParameterIndex);
        else
            archive.serializeAs<int16_t>(settings.tableOrParameterIndex);
        if (archive.isLoading()) axis.setSettings(std::move(settings));
    }
    std::vector<int16_t> cells = indexes;
    cells.resize(count);
    for (int16_t& cell : cells) archive.serialize(cell);
    // Must come after the axis is loaded, because it sets the size of the axis to the number of
    // cells.
    if (archive.isLoading()) setParameterIndexes(std::move(cells));
}

} // namespace quorcom
