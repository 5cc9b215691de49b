#pragma once

#include <atomic>
#include <optional>

#include "logdata/channels/log_channel_info.h"

namespace qtr {

/// Holds a channel's info and identifier. Thread-safe.
class LogChannelBase : public quor::RCObject {
  public:
    explicit LogChannelBase(LogChannelInfoPtr info);

    /// Returns the present info. That object never changes: a change of the channel replaces it by another.
    LogChannelInfoPtr info() const { return published->get(); }
    /// A number that grows whenever the info is replaced.
    int infoVersion() const { return version; }
    std::weak_ptr<const Published<LogChannelInfo>> publishedInfo() const { return published; }

    quor::String name() const { return info()->name; }
    /// The identifier in the channel's first info. It never changes.
    const quor::Uuid& id() const { return identifier; }
    /// Returns a name by which scripts refer to exactly this channel; empty for a nil identifier.
    quor::String idText() const { return idTextOf(identifier); }
    static quor::String idTextOf(const quor::Uuid& id);
    /// Returns the identifier in a text that `idTextOf` has made, and nothing for any other text.
    static std::optional<quor::Uuid> idOfText(const quor::String& text);

  protected:
    void setInfo(LogChannelInfoPtr info);

  private:
    const quor::Uuid identifier;
    const std::shared_ptr<Published<LogChannelInfo>> published;
    std::atomic<int> version = 0;
};

} // namespace qtr
