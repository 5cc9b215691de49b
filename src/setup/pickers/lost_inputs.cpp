#include "setup/pickers/lost_inputs.h"

#include <algorithm>
#include <utility>

#include "framework/base/name_list.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/xml_codec.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_names.h"
#include "setup/model/item_references.h"
#include "setup/store/ids.h"
#include "widgets/dialogs/notification.h"

namespace {

using Item = quor::RCPtr<SetupItem>;

void tellReaders(const quor::StringList& lost) {
    constexpr const char* key = "LostInputs";
    constexpr int shownTime = 15'000; // milliseconds
    if (const auto former = qwx::NotificationController::instance().find(key)) former->close();
    const quor::String text =
        quor::translate("Gauges, channels or others have lost their input: %0").arg(quor::listOfNames(lost));
    const auto notice = qwx::NotificationController::showWarning(quor::XmlCodec::escaped(text));
    notice->key = key;
    notice->setAutoHide(shownTime);
}

} // namespace

bool isReadByOthers(const Item& channel) {
    std::vector<Item> members{ownerOfCompanion(channel)};
    for (const uint16_t number : {RID_UNITS_COMPANION, RID_RAW_COMPANION, RID_REVERT_COMPANION})
        if (const Item companion = getXref(*members.front(), number)) members.push_back(companion);
    const auto isOther = [&](const SetupItem& reference) {
        const Item reader = reference.getParent();
        return reader->getTid() != TID_XREF && !std::ranges::count(members, reader);
    };
    return std::ranges::any_of(members, [&](const Item& member) { return member->hasReferrer(isOther); });
}

bool removeAndTellReaders(const std::vector<Item>& channels, const std::function<bool()>& remove) {
    std::vector<std::pair<Item, quor::String>> read;
    for (const Item& channel : channels)
        if (isReadByOthers(channel)) read.emplace_back(channel, channelBaseName(*channel));
    if (!remove()) return false;
    quor::StringList lost;
    for (const auto& [channel, name] : read)
        if (!channel->isValid()) lost.push_back(name); // the display's own ones stay
    if (!lost.empty()) tellReaders(lost);
    return true;
}
