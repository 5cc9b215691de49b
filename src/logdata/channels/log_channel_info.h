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
/// Hold it in a std::shared_ptr. Once a channel uses it, it must not change: edit a copy.
class LogChannelInfo final : public LogChannelFields, public std::enable_shared_from_this<LogChannelInfo> {
  public:
    /// Where the channel is stored in its file. Clones have no place.
    struct Place {
        int32_t outputIndex = -1, bookmark = -1, dataBookmark = -1;
    };

    LogChannelInfo() = default;
    LogChannelInfo(const LogChannelInfo&) = delete;
    LogChannelInfo& operator=(const LogChannelInfo&) = delete;

    Place place;
    /// The derived infos that this one keeps alive.
    std::vector<std::shared_ptr<LogChannelInfo>> derived;

    // Copies have the same identifier and the same sources.

    std::shared_ptr<LogChannelInfo> cloneBare() const;
    std::shared_ptr<LogChannelInfo> cloneWithSensor() const;
    /// Clones the info with its sensor, and likewise all infos in `derived`.
    std::shared_ptr<LogChannelInfo> cloneDeep() const;
    /// Returns a copy that can be edited and then replace the info in its channel. The copy shares the
    /// sensor, and has no derived infos.
    std::shared_ptr<LogChannelInfo> copyForChange() const;

    /// Null if samples need no conversion.
    const quor::RCPtr<LogSensorInfo>& sensor() const { return ownSensor; }
    /// Sets the sensor, and updates `isRaw` here and in the derived infos.
    void setSensor(quor::RCPtr<LogSensorInfo> sensor);
    LogSensorInfo& ensureSensor();
    /// Copies the sensor's range to `minimum` and `maximum`.
    void rangeFromSensor();
    void updateRawFlag();

    /// Returns the info that this one is derived from. Null if there is none, or if it has been deleted.
    LogChannelInfoPtr source() const;
    /// Returns the present info of the channel that was passed to `fixupSource`; null without one.
    LogChannelInfoPtr linkedSource() const;
    const std::vector<std::weak_ptr<const LogChannelInfo>>& extraSources() const { return furtherSources; }
    /// Returns the source's identifier; nil without a source.
    quor::Uuid sourceGuid() const;
    /// Returns the last info in the chain of sources; null if this info has no source.
    LogChannelInfoPtr rootSource() const;
    /// Returns the first info in the chain of sources that `hasOwnData`; null if there is none.
    LogChannelInfoPtr rateOwner() const;
    bool isDerivedFrom(const LogChannelInfo& ancestor) const;
    bool containsDerived(const LogChannelInfo& info) const;

    /// Adds a source. The first source also sets the sample layout. A source that is derived from this info
    /// is ignored.
    void attachSource(const LogChannelInfoPtr& info);
    void replaceSource(const LogChannelInfoPtr& info);
    void detachSource();
    /// Links the source to a channel: from then on, the source is always the present info of that channel.
    /// Throws a quor::Exception unless the channel has the identifier of the present source.
    void fixupSource(const LogChannelBase& channel);

    void inheritSampleLayout();
    /// Sets the number of samples, also in all derived infos.
    void setSampleCount(uint64_t count);

    /// Returns the source's rate. An info that `hasOwnData`, or has no source, returns its own rate.
    LogRate rate() const;
    bool isFixedRate() const { return rate().isFixed(); }
    bool isVariableRate() const { return rate().kind == LogRateKind::Variable; }
    bool isConstant() const;
    /// These return the values of the root source or, without a source, of this info.
    uint32_t rootRawSize() const;
    LoggerInput rootInput() const;
    bool isAnalogue(uint16_t loggerType) const;

    RawSampleLayout rawSampleLayout() const;
    /// Converts raw samples to physical values, with the sensors of the sources first and then with its own.
    void convertBlock(SampleBlock& block) const;
    /// Returns the integer in a raw sample, before any sensor scales it.
    quor::TaggedNumber rawValueOf(const quor::TaggedNumber& sample) const;
    /// Returns the raw sample for a physical value.
    quor::TaggedNumber rawFromValue(const quor::TaggedNumber& value) const;

  private:
    quor::RCPtr<LogSensorInfo> ownSensor;
    std::weak_ptr<const LogChannelInfo> sourceInfo;
    std::weak_ptr<const Published<LogChannelInfo>> sourceChannel;
    std::vector<std::weak_ptr<const LogChannelInfo>> furtherSources;
};

} // namespace qtr
