#pragma once

#include <atomic>
#include <optional>

#include "logdata/channels/log_channel_info.h"

namespace qtr {

/// Who a channel is. Any thread may ask.
class LogChannelBase : public quor::RCObject {
  public:
    explicit LogChannelBase(LogChannelInfoPtr info);

    /// As it is now. It stays so for whoever keeps it.
    LogChannelInfoPtr info() const { return published->get(); }
    /// Counts the infos that it has had.
    int infoVersion() const { return version; }
    std::weak_ptr<const Published<LogChannelInfo>> publishedInfo() const { return published; }

    quor::String name() const { return info()->name; }
    /// That of its first info.
    const quor::Uuid& id() const { return identifier; }
    /// A name by which scripts find just this channel; empty for a nil identifier.
    quor::String idText() const { return idTextOf(identifier); }
    static quor::String idTextOf(const quor::Uuid& id);
    /// None for a text that `idTextOf` doesn't make.
    static std::optional<quor::Uuid> idOfText(const quor::String& text);

  protected:
    void setInfo(LogChannelInfoPtr info);

  private:
    const quor::Uuid identifier;
    const std::shared_ptr<Published<LogChannelInfo>> published;
    std::atomic<int> version = 0;
};

} // namespace qtr
