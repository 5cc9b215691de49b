#pragma once

#include <optional>
#include <vector>

#include "ecu/model/meta_object.h"
#include "ecu/model/value_formatter.h"

namespace quorcom {

class ComArray;
class Option;
class Parameter;
class QinArchive;
class Table;

/// One dimension of a table or a map. Its breakpoints are the values of another table, or a list of values,
/// or they are computed from a start and a step. Options of the ECU may set the table, the start, the step,
/// the size and the input channel.
class Axis : public ModelClass<Axis, MetaObject> {
  public:
    // The values of `axisFlags`: `bitSet` with any of the next four flags, or one of the last two values.
    static constexpr uint32_t bitSet = 0x1000;
    static constexpr uint32_t sizeFromOption = 0x100, startFromOption = 0x200, stepFromOption = 0x400;
    static constexpr uint32_t pointsFromTable = 0x800;
    static constexpr uint32_t optionsMode = 1, tableMode = 2;

    struct Settings {
        uint32_t axisFlags = 0;
        // If the flags say so, these three are indexes of options.
        uint32_t size = 0;
        double start = 0;
        double step = 1; ///< 0 means 1
        uint32_t allocatedSize = 0;
        int tableOrParameterIndex = -1;
        int userScalarIndex = -1;
        // Options whose values name the input channel and the table; -1 for none.
        int channelOptionIndex = -1;
        int tableOptionIndex = -1;
        std::vector<TaggedNumber> explicitValues{};
        quor::units::UnitID units{};
        String formatterString{};

        bool usesSizeOption() const { return hasBit(sizeFromOption); }
        bool usesStartOption() const { return hasBit(startFromOption) || axisFlags == optionsMode; }
        bool usesStepOption() const { return hasBit(stepFromOption) || axisFlags == optionsMode; }
        bool usesTable() const { return hasBit(pointsFromTable) || axisFlags == tableMode; }
        bool hasBit(uint32_t bit) const { return (axisFlags & bitSet) != 0 && (axisFlags & bit) != 0; }
    };
    /// The form of a record: wide for a map, narrow for a table.
    enum class RecordWidth { Narrow, Wide };

    explicit Axis(Qin* definition = nullptr) : owningDefinition(definition) {}

    const Settings& settings() const { return own; }
    void setSettings(Settings settings);
    void setSize(uint32_t size);
    // The next two functions throw a quor::Exception if an option sets the value.
    void setFixedStart(double start);
    void setFixedStep(double step);
    void setUserScalarIndex(int index);
    void setChannelOptionIndex(int index);
    void setDefinition(Qin* definition);
    /// Sets the table or map that has this axis. A copy of the axis has no owner.
    void setOwner(const ComArray* array) { owner.value = array; }

    // These return the objects to which the axis refers, or null.

    const Table* breakpointTable(const ICalibration*) const;
    const Parameter* inputParameter(const ICalibration*) const;
    const Option* sizeOption() const;
    const Option* startOption() const;
    const Option* stepOption() const;
    const Option* channelOption() const;
    const Option* tableOption() const;

    /// Returns a breakpoint that is computed from the start and the step.
    TaggedNumber axisValueAt(uint32_t index, const ICalibration*) const;

    /// Reads or writes all settings except `explicitValues`.
    void serialize(QinArchive& archive);
    /// Reads or writes the axis in the record of a table or a map, without its units and its user scalar.
    void serializeCompact(QinArchive& archive, RecordWidth width);
    void serializeUserScalarIndex(QinArchive& archive);

    String displayName(const ICalibration*) const override;
    String text(TextKind, const ICalibration*) const override;
    const Qin* definition() const override { return owningDefinition; }
    int dependencyCount(const ICalibration*) const override { return 7; }
    const MetaObject* getDependency(int index, const ICalibration*) const override;

    uint32_t dimensionCount(const ICalibration*) const override { return 1; }
    const MetaObject* dimension(uint32_t, const ICalibration*) const override { return this; }
    const MetaObject* dimensionInput(uint32_t index, const ICalibration*) const override;
    /// If an option sets the size, the available memory limits it.
    uint32_t elementCount(const ICalibration*) const override;
    uint32_t allocatedSize() const override { return own.allocatedSize; }
    bool hasVariableSize(const ICalibration*) const override;
    DataRef dataReference(const Dimensions&, const ICalibration*) const override;
    bool isInRegion(const ICalibration*) const override;

    // If options set the start and the step, the first breakpoint has the raw number of the start, and all
    // others have that of the step.

    bool isWritable(const ICalibration*) const override;
    Reading<TaggedNumber> readRaw(const Dimensions&, const ICalibration*) const override;
    TaggedNumber readReferenceRaw(const Dimensions&, const ICalibration*) const override;
    Reading<TaggedNumber> readPhysical(const Dimensions&, const ICalibration*) const override;
    Reading<String> readText(const Dimensions&, const ICalibration*) const override;
    bool writeRaw(const TaggedNumber& raw, const Dimensions&, ByteState, ICalibration*) const override;

    TaggedNumber::Tag rawType(const ICalibration*) const override;
    TaggedNumber::Tag physicalType(const ICalibration*) const override;
    TaggedNumber toPhysical(const TaggedNumber& raw, const Dimensions&, const ICalibration*) const override;
    TaggedNumber toRaw(const TaggedNumber& value, const Dimensions&, const ICalibration*) const override;
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;
    bool keepsFraction(const ICalibration*) const override;
    const UserScalar* getUserScalar(const ICalibration*) const override;
    ValueRange rawRange(const Dimensions&, const ICalibration*) const override;
    /// If the start and the step are fixed, the range ends one step after the last breakpoint.
    ValueRange range(const Dimensions&, bool useLimits, const ICalibration*) const override;

    String rawToText(const TaggedNumber& raw, const Dimensions&, int decimals,
                     const ICalibration*) const override;
    std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                          const ICalibration*) const override;
    String physicalToText(const TaggedNumber& value, const Dimensions&, int decimals,
                          const ICalibration*) const override;
    int decimals(const ICalibration*) const override;
    String widestText(int decimals, const ICalibration*) const override;
    quor::units::UnitID unitsFor(const ICalibration*) const override;

  private:
    struct NamedItem {
        CacheStamp stamp;
        const MetaObject* item = nullptr;
    };

    template <class Item>
    const Item* itemNamedBy(const Option* option, NamedItem& known, const ICalibration*) const;
    const Option* optionOfPoint(const Dimensions& position) const {
        return position[0] == 0 ? startOption() : stepOption();
    }
    double unscaledStart(const ICalibration*) const;
    double unscaledStep(const ICalibration*) const;
    double scaled(double value, const ICalibration*) const;
    double breakpoint(uint32_t index, double step, const ICalibration*) const;
    void serializeLaterFields(QinArchive& archive);
    void settingsChanged();

    Qin* owningDefinition;
    Uncopied<const ComArray*> owner;
    Settings own;
    std::optional<ValueFormatter> formatter;
    mutable Uncopied<NamedItem> namedTable, namedParameter;
};

} // namespace quorcom
