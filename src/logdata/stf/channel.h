#pragma once

#include <memory>

#include "logdata/channels/log_channel_info.h"
#include "setup/store/session.h"

namespace qtr::stf {

class Source;

/// The item that a bookmark leads to; null for the number -1, and once the item is gone.
Velmora5::ItemHandle findBookmarked(const Velmora5::Session& session, int32_t bookmark);

/// A channel as its logger has it: an input that it records, or an output that it makes of one. What the
/// log's file tells of it stands in `info`.
class Channel : public quor::RCObject {
  public:
    explicit Channel(std::shared_ptr<LogChannelInfo> info) : info(std::move(info)) {}

    const std::shared_ptr<LogChannelInfo> info;

    /// The input whose samples it shows in the end; null without one.
    virtual Source* source() = 0;
    /// Null when it has none in that session.
    Velmora5::ItemHandle item(const Velmora5::Session& session) const {
        return findBookmarked(session, info->place.bookmark);
    }
};

} // namespace qtr::stf
