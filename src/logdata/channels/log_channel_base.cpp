/*
 * Publishes a channel's info as an object that is replaced as a whole, and converts identifiers to
 * and from text.
 */
#include "logdata/channels/log_channel_base.h"

#include "framework/base/hex.h"

namespace qtr {

// `identifier` is declared first, so it is copied before `info` is moved away.
LogChannelBase::LogChannelBase(LogChannelInfoPtr info)
    : identifier(info->guid), published(std::make_shared<Published<LogChannelInfo>>(std::move(info))) {}

quor::String LogChannelBase::idTextOf(const quor::Uuid& id) {
    return id.isNil() ? std::string() : "~{" + quor::toHex16(id.bytes());
}

std::optional<quor::Uuid> LogChannelBase::idOfText(const quor::String& text) {
    if (!text.view().starts_with(L"~{")) return std::nullopt;
    const std::string digits = text.toUtf8().substr(2);
    if (digits.size() != 2 * quor::Uuid().bytes().size()) return std::nullopt;
    const quor::Uuid id = quor::Uuid::fromPacked(digits);
    // Converting back rejects digits that idTextOf() would have written differently.
    return idTextOf(id) == text ? std::optional(id) : std::nullopt;
}

void LogChannelBase::setInfo(LogChannelInfoPtr info) {
    published->set(std::move(info));
    // Counted after publishing, so whoever sees the new number also gets the new info.
    ++version;
}

} // namespace qtr
