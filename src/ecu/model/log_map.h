#pragma once

#include <memory>

#include "ecu/model/log_map_target.h"
#include "framework/base/enum_traits.h"

namespace quor {
class Archive;
}

namespace quorcom {

class Parameter;

enum class LogMapFilter : int32_t { Proportional = 0, BellShaped = 1 };

/// A log map collects the values of a parameter in cells that correspond to those of a map. Calibrations hold
/// the cells. This program doesn't collect values itself.
class LogMap : public ModelClass<LogMap, ForwardingItem> {
  public:
    static constexpr ItemKind itemKind = ItemKind::LogMap;

    /// Values are only collected while another parameter is within these limits.
    struct Condition {
        int parameterIndex = -1; ///< negative: always
        double minimum = 0, maximum = 0;

        bool isEnabled() const { return parameterIndex >= 0; }
        bool operator==(const Condition&) const = default;
    };
    struct Settings {
        int baseMapIndex = 0;
        int logParameterIndex = -1;
        int removeTimeMs = 200;
        int weightTimeMs = 400;
        Condition secondary{}, tertiary{};
        uint16_t siteAccuracyPercent = 75;
        uint16_t weight100Percent = 25;
        LogMapFilter filterType = LogMapFilter::Proportional;
        uint16_t filterLimit = 10;
        bool useModMap = false; ///< whether calibration files contain the cells' targets and modifications
        double maxAbsoluteChange = 10, maxPercentChange = 50;
        double maxAbsoluteChangeNeg = 10, maxPercentChangeNeg = 50;

        bool operator==(const Settings&) const = default;
    };

    explicit LogMap(Qin* definition = nullptr, String name = {});

    String uuid;

    const Settings& settings() const { return own; }
    /// Clamps times, percentages and the filter type to valid values.
    void setSettings(Settings settings);
    const Map* baseMap() const;
    const Parameter* logParameter() const;
    const Parameter* secondaryParameter() const;
    const Parameter* tertiaryParameter() const;
    /// Returns the target values of the cells.
    const LogMapTarget& getTarget() const;

    /// Reads or writes an element "logmap". It refers to the map and the parameters by their names.
    void serializeXml(quor::Archive& archive);

    ItemKind kind() const override { return itemKind; }
    void setDefinition(Qin* definition) override;
    /// Reads or writes the settings, but neither the tertiary condition nor the UUID.
    void serializeQin(QinArchive& archive) override;
    String text(TextKind, const ICalibration*) const override;
    const LogMap* logMap() const override { return this; }
    int dependencyCount(const ICalibration*) const override { return 5; }
    const MetaObject* getDependency(int index, const ICalibration*) const override;
    uint32_t dimensionCount(const ICalibration*) const override { return baseMap() ? 2 : 0; }
    const MetaObject* dimension(uint32_t index, const ICalibration*) const override;
    uint32_t elementCount(const ICalibration*) const override;
    bool isWritable(const ICalibration*) const override { return true; }
    /// Returns the empty number for a cell without samples.
    Reading<TaggedNumber> readRaw(const Dimensions&, const ICalibration*) const override;
    /// Stores the number with the weight 0, so that `readRaw` doesn't return it.
    bool writeRaw(const TaggedNumber& raw, const Dimensions&, ByteState, ICalibration*) const override;
    TaggedNumber stepRaw(const TaggedNumber& raw, int steps, const Dimensions&,
                         const ICalibration*) const override;
    String rawToText(const TaggedNumber& raw, const Dimensions&, int decimals,
                     const ICalibration*) const override;
    std::optional<TaggedNumber> textToRaw(const String& text, const Dimensions&,
                                          const ICalibration*) const override;
    int decimals(const ICalibration*) const override;

  protected:
    Source sourceFor(const Dimensions& position) const override;
    void attributesChanged() override;

  private:
    TaggedNumber inParameterType(const TaggedNumber& raw, const ICalibration*) const;
    void serializeReferences(quor::Archive& archive);

    Settings own;
    mutable Uncopied<std::unique_ptr<LogMapTarget>> target;
};

} // namespace quorcom

template <>
const quor::EnumTraits<quorcom::LogMapFilter>& quor::EnumTraits<quorcom::LogMapFilter>::instance();
