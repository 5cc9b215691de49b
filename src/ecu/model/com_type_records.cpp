// The records of a ComType in definition files.

#include "ecu/model/com_type.h"

#include "ecu/archive/qin_archive.h"
#include "framework/base/translate.h"
#include "setup/sensors/function_table.h"

namespace quorcom {

namespace {

constexpr size_t paddedComTypeSize = 124, formatTextSize = 12;

void warnOfTruncation(const QinArchive& archive, const char* message, const String& text, size_t limit) {
    if (archive.isStoring() && text.length() > limit)
        archive.warnings.emit(quor::translate(message).arg(text).text() + "\"" + text.Left(limit) + "\"");
}

bool hasAnyBound(const ValueRange& range) {
    return range.minimum.tag != TaggedNumber::None || range.maximum.tag != TaggedNumber::None;
}

void warnOfLostFields(const QinArchive& archive, const ComType& object) {
    using enum QinVersion;
    const EcuObject::Storage& storage = object.storage();
    archive.warnOfLosses(
        {
            {V3_32, object.flags.discrete, "%0: DISCRETE specifier not supported in QIN verions < 3.32."},
            {V3_32, storage.elementPadding != 0,
             "%0: Inter-element padding is not supported in QIN verions < 3.32."},
            {V3_32, storage.hasStaticLayout, "STATIC_LAYOUT is not supported in QIN verions < 3.32."},
            {V3_34, !object.identifier.empty(), "%0: IDENTIFIER not supported in QIN verions < 3.34."},
            {V3_34, !object.longIdentifier.empty(),
             "%0: LONG_IDENTIFIER not supported in QIN verions < 3.34."},
            {V3_34, !object.displayIdentifier.empty(),
             "%0: DISPLAY_IDENTIFIER not supported in QIN verions < 3.34."},
            {V3_16, !object.profiles.empty(), "%1: Profiles cannot be stored in Qin file versions < 3.16"},
            {V3_17, object.flags.ignoreInConversion,
             "%1: Ignore in conversion option cannot be stored in Qin file versions < 3.17"},
            {V3_17, !object.oldNames().empty(), "%1: Old names cannot be stored in Qin file versions < 3.17"},
            {V3_21, !object.attributes().empty(),
             "%1: Attributes cannot be stored in Qin file versions < 3.21"},
            {V3_21, !object.defaultValues.empty(),
             "%1: Default values cannot be stored in Qin file versions < 3.21"},
            {V3_21, hasAnyBound(object.validRange),
             "%1: Valid range values cannot be stored in Qin file versions < 3.21"},
            {V3_21, hasAnyBound(object.viewRange),
             "%1: Default view range values cannot be stored in Qin file versions < 3.21"},
            {V3_22, !object.categories.empty(),
             "%1: Categories cannot be stored in Qin file versions < 3.22"},
            {V3_27, object.flags.hidden, "%1: Hidden flag cannot be stored in Qin file versions < 3.27"},
            {V3_28, object.dynamicNameOption() >= 0,
             "%1: Dynamic name options cannot be stored in Qin file versions < 3.28"},
            {V3_30, storage.isFloating,
             "%1: Floating point raw values cannot be used by Qin file versions < 3.30"},
            {V3_30, object.scaling().denominator.tag != TaggedNumber::None,
             "%1: Scalar denominator cannot be stored in Qin file versions < 3.30.  Scalar will be converted "
             "to a "
             "floating point number."},
            {V3_32, storage.endianMode != quor::ByteOrder{},
             "%1: Per-object endian mode not supported by Qin file versions < 3.32"},
            {V3_32, storage.bitShift != 0, "%1: Bit shift not supported by Qin file versions < 3.32"},
        },
        object.name());
}

void serializeTerms(QinArchive& archive, Scaling& scaling) {
    for (TaggedNumber* const term : {&scaling.scale, &scaling.offset, &scaling.denominator})
        archive.serializeFull(*term);
}

void serializeAttributes(QinArchive& archive, ComType& object) {
    QinItem::Attributes attributes = object.attributes();
    if (archive.isFrom(QinVersion::V3_23)) {
        archive.serialize(attributes);
    } else {
        quor::StringList names;
        for (const auto& attribute : std::exchange(attributes, {})) names.push_back(attribute.first);
        archive.serialize(names);
        for (const String& name : names) attributes[name];
    }
    if (archive.isLoading()) object.setAttributes(std::move(attributes));
}

} // namespace

bool ComType::serializeNumbers(QinArchive& archive, Storage& layout) {
    const bool isTyped = archive.isFrom(QinVersion::V3_30);
    archive.serialize(layout.dataRef);
    if (isTyped) {
        serializeTerms(archive, ownScaling);
    } else {
        archive.serializeThrough(float(ownScaling.effectiveScale().toDouble()),
                                 [this](double scale) { ownScaling.scale = scale; });
        archive.serializeAsFloat(ownScaling.offset);
    }
    archive.serialize(flags.readOnly);
    // Before V3.15, the mask is ignored unless this flag is set.
    archive.serializeThrough(hasBitmask || (layout.bitMask != 0 && !archive.isFrom(QinVersion::V3_15)),
                             [this](bool isSet) { hasBitmask = isSet; });
    archive.serialize(layout.isSigned, ownScaling.fraction, displayBase);
    if (isTyped)
        archive.serialize(layout.bitMask);
    else
        archive.serializeBitmask(layout.bitMask);
    archive.skipReserved(4);
    bool hasFunctionTable = ownScaling.functionTable != nullptr;
    archive.serialize(hasFunctionTable);
    for (TaggedNumber* const limit : {&limits.minimum, &limits.maximum}) {
        if (isTyped)
            archive.serializeFull(*limit);
        else
            archive.serializeAsDouble(*limit);
    }
    return hasFunctionTable;
}

void ComType::serializeLaterFields(QinArchive& archive, Storage& layout) {
    using enum QinVersion;
    if (archive.isFrom(V3_16)) archive.serialize(profiles);
    if (archive.isFrom(V3_17)) {
        archive.serialize(flags.ignoreInConversion);
        archive.serializeThrough(oldNames(), [this](const quor::StringList& names) { setOldNames(names); });
    }
    if (archive.isFrom(V3_21)) {
        serializeAttributes(archive, *this);
        archive.serialize(defaultValues);
        serializeBounds(archive);
    }
    if (archive.isLoading() && archive.version() == V3_21)
        for (TaggedNumber* const bound :
             {&validRange.minimum, &validRange.maximum, &viewRange.minimum, &viewRange.maximum})
            if (*bound < 0) *bound = {};
    if (archive.isFrom(V3_22)) archive.serialize(categories);
    if (archive.isFrom(V3_23)) archive.serialize(description);
    if (archive.isFrom(V3_27)) archive.serialize(flags.hidden);
    if (archive.isFrom(V3_28))
        archive.serializeThrough(dynamicNameOption(), [this](int index) { setDynamicNameOption(index); });
    if (archive.isFrom(V3_30)) archive.serialize(layout.isFloating);
    if (archive.isFrom(V3_32))
        archive.serialize(layout.elementPadding, layout.hasStaticLayout, flags.discrete, layout.bitShift,
                          layout.endianMode);
    if (archive.isFrom(V3_34)) archive.serialize(identifier, longIdentifier, displayIdentifier);
}

bool ComType::serializeRecord(QinArchive& archive) {
    const size_t start = archive.position();
    if (!archive.isFrom(QinVersion::V3_23)) {
        warnOfTruncation(archive, "\"%1\" truncated to ", name(), oldNameSize);
        warnOfTruncation(archive, "\"%1\" units truncated to ", units.unit, QinArchive::oldUnitsSize);
    }
    serializeName(archive, oldNameSize);
    archive.serialize(units);
    Storage layout = storage();
    const bool hasFunctionTable = serializeNumbers(archive, layout);
    archive.serialize(scalarIndex, ownScaling.reciprocal, enumerationIndex);
    warnOfTruncation(archive, "\"%1\" format text truncated to ", format, formatTextSize);
    archive.serializeFixedText(format, formatTextSize);
    archive.serialize(comCode);
    archive.padOldRecord(start, paddedComTypeSize);
    serializeLaterFields(archive, layout);
    if (archive.isStoring()) {
        warnOfLostFields(archive, *this);
        return hasFunctionTable;
    }
    ownScaling.functionTable.reset();
    if (archive.isFrom(QinVersion::V3_15))
        afterArchiveLoad(layout);
    else
        afterOldRecord(layout);
    return hasFunctionTable;
}

void ComType::serializeQin(QinArchive& archive) {
    const bool hasFunctionTable = serializeRecord(archive);
    serializeOwnFields(archive);
    if (hasFunctionTable) serializeFunctionTableTail(archive);
}

void ComType::serializeFunctionTableTail(QinArchive& archive) {
    archive.serializeSharedTable(ownScaling.functionTable, &QinArchive::serializeQinBlock);
    if (archive.isLoading()) afterArchiveLoad(storage());
}

void ComType::writeFixedRecord(QinArchive& archive) {
    archive.writeTerminatedText(name(), oldNameSize);
    archive.writeTerminatedText(units.unit, QinArchive::oldUnitsSize);
    Storage layout = storage();
    const bool hasFunctionTable = serializeNumbers(archive, layout);
    archive.skipReserved(3);
    writeOwnFixedFields(archive);
    if (hasFunctionTable) serializeFunctionTableTail(archive);
}

void ComType::writeOwnFixedFields(QinArchive& archive) {
    archive.writeValue<int32_t>(scalarIndex);
}

void ComType::initFromFixedRecord(const FixedRecord& record) {
    setName(record.name);
    units = {};
    units.unit = record.units.Left(QinArchive::oldUnitsSize - 1);
    ownScaling = {.scale = double(record.scale),
                  .offset = double(record.offset),
                  .reciprocal = record.reciprocal,
                  .fraction = record.fraction};
    flags.readOnly = record.readOnly;
    flags.hidden = false;
    profiles.clear();
    hasBitmask = record.hasBitmask;
    displayBase = record.displayBase;
    scalarIndex = record.userScalarIndex;
    enumerationIndex = record.enumerationIndex;
    format = record.formatText.Left(formatTextSize);
    comCode = record.comCode;
    afterOldRecord({.dataRef = record.dataRef, .isSigned = record.isSigned, .bitMask = record.bitMask});
}

void ComType::serialize(QinArchive& archive) {
    EcuObject::serialize(archive);
    archive.serialize(units);
    serializeTerms(archive, ownScaling);
    Storage layout = storage();
    archive.serialize(ownScaling.fraction, displayBase, layout.bitMask);
    hasBitmask = layout.bitMask != 0;
    archive.serializeFull(limits.minimum);
    archive.serializeFull(limits.maximum);
    bool hasFunctionTable = ownScaling.functionTable != nullptr;
    archive.serialize(scalarIndex, ownScaling.reciprocal, enumerationIndex, format, comCode,
                      hasFunctionTable);
    if (archive.isLoading()) ownScaling.functionTable.reset();
    if (hasFunctionTable) archive.serializeSharedTable(ownScaling.functionTable, &QinArchive::serializeQin);
    if (archive.isLoading()) afterArchiveLoad(layout);
}

void ComType::afterOldRecord(Storage layout) {
    if (!hasBitmask) layout.bitMask = 0;
    if (ownScaling.scale.payload == 0) ownScaling.scale = 1.0;
    afterArchiveLoad(layout);
}

void ComType::afterArchiveLoad(const Storage& layout) {
    // 3 is kept, see DisplayBase.
    if (uint16_t(displayBase) > 3) displayBase = DisplayBase::Decimal;
    setStorage(layout);
    setScaling(ownScaling);
    setUserScalarIndex(scalarIndex);
    setEnumerationIndex(enumerationIndex);
    setFormatText(format);
    resetLimits();
}

} // namespace quorcom
