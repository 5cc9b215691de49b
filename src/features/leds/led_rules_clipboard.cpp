#include "features/leds/led_rules_clipboard.h"

#include <iterator>

#include <wx/clipbrd.h>

#include "features/leds/led_counterparts.h"
#include "features/leds/led_rule_items.h"
#include "framework/models/message_log.h"
#include "setup/channels/channel_limits.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"
#include "widgets/desktop/clipboard_formats.h"

using quor::RCPtr;
using quor::translate;

namespace {

wxDataFormat ledRulesDataFormat() {
    return wxDataFormat(quor::String(ledRulesClipboardFormat));
}

/// Appends copies with names that none of `others` has.
std::vector<RCPtr<SetupItem>> appendWithFreeNames(const SetupItemAdaptor& copied, SetupGroup& siblings,
                                                  const std::vector<RCPtr<SetupItem>>& others) {
    std::set<quor::String> taken;
    for (const RCPtr<SetupItem>& other : others) taken.insert(other->getString(VID_NAME));
    std::vector<RCPtr<SetupItem>> pasted;
    for (const SetupItemAdaptor original : copied.childRange(siblings.getTid())) {
        const quor::String name = uniquePastedName(taken, original.getString(VID_NAME));
        taken.insert(name);
        pasted.push_back(siblings.appendCopyOf(original));
        pasted.back()->changeString(VID_NAME, name);
        pasted.back()->deleteValue(VID_PREDEFINED);
    }
    return pasted;
}

} // namespace

std::vector<char> ledRulesToBytes(const std::vector<RCPtr<SetupItem>>& items) {
    const Velmora5::Session session;
    SetupItemAdaptor root = SetupItemAdaptor(session.root()).appendItem(TID_COPY_DATA);
    if (!root) throw quor::Exception(translate("Could not find copy data root"));
    if (!items.empty())
        root.insertValueT<uint16_t>(VID_DISPLAY_TYPE, items.front()->getSetup().getDisplayType().id);
    for (const RCPtr<SetupItem>& item : withoutRulesOfListedGroups(items)) {
        item->copyInto(root.storeItem());
        const SetupItemAdaptor copy = root.getItem(item->getTid(), root.itemCount(item->getTid()) - 1);
        labelChannelLimits(item->storeItem(), copy);
    }
    return session.toBytes();
}

std::vector<RCPtr<SetupItem>> pasteLedRules(Setup& setup, const RCPtr<SetupItem>& targetGroup,
                                            std::span<const char> bytes) {
    Velmora5::Session session;
    if (session.openBytes(bytes) != VM5_ERROR_NONE) {
        appLogError(translate("Velmora could not deserialize data object"));
        return {};
    }
    const SetupItemAdaptor copied = SetupItemAdaptor(session.root()).getItem(TID_COPY_DATA, 0);
    if (!copied) {
        appLogError(translate("Velmora data does not appear to be valid copy data"));
        return {};
    }
    const uint16_t display = setup.getDisplayType().id;
    for (const quor::String& loss :
         adaptLedRules(copied, copied.getValueOr<uint16_t>(VID_DISPLAY_TYPE, display), display))
        appLogWarning(loss);
    return runAsStep(setup, translate("Paste LED Rules/Groups"), [&] {
        SetupItem& owner = *setup.getInfoItem();
        const RCPtr<SetupGroup> groups = owner.getGroup(TID_LED_GROUP);
        std::vector<RCPtr<SetupItem>> pasted = appendWithFreeNames(copied, *groups, groups->items());
        if (targetGroup)
            std::ranges::move(
                appendWithFreeNames(copied, *targetGroup->getGroup(TID_LED_RULE), ledRulesOf(owner)),
                std::back_inserter(pasted));
        return pasted;
    });
}

void copyLedRulesToClipboard(const std::vector<RCPtr<SetupItem>>& items) {
    if (wxTheClipboard->IsOpened()) return;
    const std::vector<char> bytes = ledRulesToBytes(items);
    auto data = std::make_unique<wxCustomDataObject>(ledRulesDataFormat());
    data->SetData(bytes.size(), bytes.data());
    if (const wxClipboardLocker clipboard; !!clipboard) wxTheClipboard->SetData(data.release());
}

std::optional<std::vector<char>> ledRulesOnClipboard() {
    if (wxTheClipboard->IsOpened()) return std::nullopt;
    qwx::requireClipboardOwnerAnswers();
    const wxClipboardLocker clipboard;
    if (!clipboard || !wxTheClipboard->IsSupported(ledRulesDataFormat())) return std::nullopt;
    wxCustomDataObject data(ledRulesDataFormat());
    if (!wxTheClipboard->GetData(data)) {
        appLogError(translate("Could not read buffer from data object"));
        return std::nullopt;
    }
    const auto* const bytes = static_cast<const char*>(data.GetData());
    return std::vector<char>(bytes, bytes + data.GetSize());
}
