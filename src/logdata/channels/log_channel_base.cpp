#include "logdata/channels/log_channel_base.h"

#include "framework/base/hex.h"

namespace qtr {

LogChannelBase::LogChannelBase(LogChannelInfoPtr info)
    : identifier(info->guid), published(std::make_shared<Published<LogChannelInfo>>(std::move(info))) {}

quor::String LogChannelBase::idTextOf(const quor::Uuid& id) {
    return id.isNil() ? std::string() : "~{" + quor::toHex16(id.bytes());
}

void LogChannelBase::setInfo(LogChannelInfoPtr info) {
    published->set(std::move(info));
    ++version;
}

} // namespace qtr
