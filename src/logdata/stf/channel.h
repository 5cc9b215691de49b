#pragma once

#include <memory>

#include "logdata/channels/log_channel_info.h"
#include "setup/store/session.h"

namespace qtr::stf {

class Source;

/// Returns the item of a bookmark, or null if there is none.
Velmora5::ItemHandle findBookmarked(const Velmora5::Session& session, int32_t bookmark);

/// A channel of a logger: an input that is recorded (Source), or an output that is derived or computed
/// (Output).
class Channel : public quor::RCObject {
  public:
    explicit Channel(std::shared_ptr<LogChannelInfo> info) : info(std::move(info)) {}

    const std::shared_ptr<LogChannelInfo> info;

    /// Returns the input that the samples come from, even if there are other outputs in between; null if
    /// there is no input.
    virtual Source* source() = 0;
    /// Null if the channel has no item in this session.
    Velmora5::ItemHandle item(const Velmora5::Session& session) const {
        return findBookmarked(session, info->place.bookmark);
    }
};

} // namespace qtr::stf
