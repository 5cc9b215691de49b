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

/// One dimension of a table or a map. Its breakpoints are the values of another table, which then answers all
/// questions about them; or they are listed; or they are computed from a start and a step. Options may choose
/// each of these, its size and its input while the ECU runs.
class Axis : public ModelClass<Axis, MetaObject> {
  public:
    // With `bitSet`, the flags are a set of the next four. Without, they are one of the last two, or else
    // nothing comes from elsewhere.
    static constexpr uint32_t bitSet = 0x1000;
    static constexpr uint32_t sizeFromOption = 0x100, startFromOption = 0x200, stepFromOption = 0x400;
    static constexpr uint32_t pointsFromTable = 0x800;
    static constexpr uint32_t optionsMode = 1, tableMode = 2;

    struct Settings {
        uint32_t axisFlags = 0;
        // Each of these three is the index of an option, where the flags say so.
        uint32_t size = 0;
        double start = 0;
        double step = 1; ///< 0 counts as 1
        uint32_t allocatedSize = 0;
        int tableOrParameterIndex = -1;
        int userScalarIndex = -1;
        // Enumerated options whose texts name its input and its table.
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
    /// How wide its size and its flags are in a record: 32 bits in that of a map, 16 in that of a table.
    enum class RecordWidth { Narrow, Wide };

    explicit Axis(Qin* definition = nullptr) : owningDefinition(definition) {}

    const Settings& settings() const { return own; }
    void setSettings(Settings settings);
    void setSize(uint32_t size);
    // They throw a quor::Exception for one that an option tells.
    void setFixedStart(double start);
    void setFixedStep(double step);
    void setUserScalarIndex(int index);
    void setChannelOptionIndex(int index);
    void setDefinition(Qin* definition);
    /// The object whose memory limits a size that an option tells. A copy has none.
    void setOwner(const ComArray* array) { owner.value = array; }

    // What it refers to, or null.

    const Table* breakpointTable(const ICalibration*) const;
    const Parameter* inputParameter(const ICalibration*) const;
    const Option* sizeOption() const;
    const Option* startOption() const;
    const Option* stepOption() const;
    const Option* channelOption() const;
    const Option* tableOption() const;

    /// A computed breakpoint. Its start and its step pass the user scalar, each once.
    TaggedNumber axisValueAt(uint32_t index, const ICalibration*) const;

    /// All but the listed values.
    void serialize(QinArchive& archive);
    /// As tables and maps keep it in files, without its units and its user scalar.
    void serializeCompact(QinArchive& archive, RecordWidth width);
    /// The index of its user scalar, in 16 bits.
    void serializeUserScalarIndex(QinArchive& archive);

    String displayName(const ICalibration*) const override;
    String text(TextKind, const ICalibration*) const override;
    const Qin* definition() const override { return owningDefinition; }
    int dependencyCount(const ICalibration*) const override { return 7; }
    /// Its table or else its input; its user scalar; the options of size, start, step, input and table.
    const MetaObject* getDependency(int index, const ICalibration*) const override;

    uint32_t dimensionCount(const ICalibration*) const override { return 1; }
    const MetaObject* dimension(uint32_t, const ICalibration*) const override { return this; }
    const MetaObject* dimensionInput(uint32_t index, const ICalibration*) const override;
    /// What an option tells ends at the allocated size, or else at what its owner has room for.
    uint32_t elementCount(const ICalibration*) const override;
    uint32_t allocatedSize() const override { return own.allocatedSize; }
    bool hasVariableSize(const ICalibration*) const override;
    DataRef dataReference(const Dimensions&, const ICalibration*) const override;
    bool isInRegion(const ICalibration*) const override;

    // The raw number of the first computed breakpoint is that of the start's option, the raw number of all
    // others that of the step's. Without the option it is the breakpoint's index.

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
    /// That of a fixed step ends one step beyond the last breakpoint.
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
