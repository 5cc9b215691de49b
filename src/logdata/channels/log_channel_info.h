#pragma once

#include <memory>
#include <vector>

#include "logdata/channels/log_channel_fields.h"
#include "logdata/channels/log_sensor_info.h"
#include "logdata/channels/published.h"

namespace qtr {

class LogChannelBase;
struct SampleBlock;

using LogChannelInfoPtr = std::shared_ptr<const LogChannelInfo>;

/// The description of one channel of a log: its fields, its sensor, and the channel that it is derived from.
/// A std::shared_ptr owns it. Once a channel has it, nobody changes it: edits are made on a copy.
class LogChannelInfo final : public LogChannelFields, public std::enable_shared_from_this<LogChannelInfo> {
  public:
    /// Where it stands in its file. Clones stand nowhere.
    struct Place {
        int32_t outputIndex = -1, bookmark = -1, dataBookmark = -1;
    };

    LogChannelInfo() = default;
    LogChannelInfo(const LogChannelInfo&) = delete;
    LogChannelInfo& operator=(const LogChannelInfo&) = delete;

    Place place;
    /// The infos that have this one as their source, as far as it keeps them alive.
    std::vector<std::shared_ptr<LogChannelInfo>> derived;

    // Copies have the same identifier and the same sources.

    std::shared_ptr<LogChannelInfo> cloneBare() const;
    std::shared_ptr<LogChannelInfo> cloneWithSensor() const;
    /// With such clones of all that are derived from it.
    std::shared_ptr<LogChannelInfo> cloneDeep() const;
    /// To take its place in a channel. It shares the sensor; the derived infos stay with the original.
    std::shared_ptr<LogChannelInfo> copyForChange() const;

    /// Null where samples need no conversion.
    const quor::RCPtr<LogSensorInfo>& sensor() const { return ownSensor; }
    /// It and those derived from it learn whether they are raw.
    void setSensor(quor::RCPtr<LogSensorInfo> sensor);
    LogSensorInfo& ensureSensor();
    /// Takes the sensor's range as `minimum` and `maximum`.
    void rangeFromSensor();
    void updateRawFlag();

    /// Null without one, and once it is gone.
    LogChannelInfoPtr source() const;
    /// The present info of the channel that `fixupSource` has named.
    LogChannelInfoPtr linkedSource() const;
    const std::vector<std::weak_ptr<const LogChannelInfo>>& extraSources() const { return furtherSources; }
    /// Nil without a source.
    quor::Uuid sourceGuid() const;
    /// The last of the sources' chain; null without a source.
    LogChannelInfoPtr rootSource() const;
    /// The first of that chain with data of its own.
    LogChannelInfoPtr rateOwner() const;
    bool isDerivedFrom(const LogChannelInfo& ancestor) const;
    bool containsDerived(const LogChannelInfo& info) const;

    /// The first becomes the source and gives its sample layout, later ones are extra sources. One that would
    /// lead back here is ignored.
    void attachSource(const LogChannelInfoPtr& info);
    void replaceSource(const LogChannelInfoPtr& info);
    void detachSource();
    /// From now on the source is whatever info this channel has. Throws a quor::Exception unless the channel
    /// was made from the source.
    void fixupSource(const LogChannelBase& channel);

    void inheritSampleLayout();
    /// Also of all that are derived from it.
    void setSampleCount(uint64_t count);

    /// The source's, unless it has data of its own.
    LogRate rate() const;
    bool isFixedRate() const { return rate().isFixed(); }
    bool isVariableRate() const { return rate().kind == LogRateKind::Variable; }
    bool isConstant() const;
    /// These are the root source's, or else its own.
    uint32_t rootRawSize() const;
    LoggerInput rootInput() const;
    bool isAnalogue(uint16_t loggerType) const;

    RawSampleLayout rawSampleLayout() const;
    /// Makes physical values of raw samples, by the sensors of the sources and then its own.
    void convertBlock(SampleBlock& block) const;
    /// The integer that the first sensor sees in a raw sample.
    quor::TaggedNumber rawValueOf(const quor::TaggedNumber& sample) const;
    /// The raw sample for a physical value.
    quor::TaggedNumber rawFromValue(const quor::TaggedNumber& value) const;

  private:
    quor::RCPtr<LogSensorInfo> ownSensor;
    std::weak_ptr<const LogChannelInfo> sourceInfo;
    std::weak_ptr<const Published<LogChannelInfo>> sourceChannel;
    std::vector<std::weak_ptr<const LogChannelInfo>> furtherSources;
};

} // namespace qtr
