/*
 * Turns LED groups and rules into the bytes of a store file and back, and carries those bytes over
 * the clipboard. Writing puts the copies below one TID_COPY_DATA item, together with the display
 * type they come from. Pasting opens the bytes as a session of its own, renames and adapts the
 * copies in there, and then appends them to the setup in one step.
 */
#include "features/leds/led_rules_clipboard.h"

#include <wx/clipbrd.h>

#include "features/leds/led_counterparts.h"
#include "features/leds/led_rule_items.h"
#include "framework/models/message_log.h"
#include "setup/channels/channel_links.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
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

/// Gives the copied items of this TID names that none of `others` has.
void giveFreeNames(const SetupItemAdaptor& copied, uint16_t tid,
                   const std::vector<RCPtr<SetupItem>>& others) {
    // Each name given is added to the set as well, so two copies with the same name also end up
    // with different ones.
    std::set<quor::String> taken;
    for (const RCPtr<SetupItem>& other : others) taken.insert(other->getString(VID_NAME));
    for (SetupItemAdaptor copy : copied.childRange(tid)) {
        const quor::String name = uniquePastedName(taken, copy.getString(VID_NAME));
        taken.insert(name);
        copy.changeString(VID_NAME, name);
        copy.deleteValue(VID_PREDEFINED);
    }
}

} // namespace

// With no items the file has a copy root without a display type, and pasteLedRules then falls back
// to the type of its own setup.
std::vector<char> ledRulesToBytes(const std::vector<RCPtr<SetupItem>>& items) {
    const Velmora5::Session session;
    SetupItemAdaptor root = SetupItemAdaptor(session.root()).appendItem(TID_COPY_DATA);
    if (!root) throw quor::Exception(translate("Could not find copy data root"));
    if (!items.empty())
        root.insertValueT<uint16_t>(VID_DISPLAY_TYPE, items.front()->getSetup().getDisplayType().id);
    // A listed group is copied with its rules, so a rule that is listed next to its group would
    // otherwise arrive twice.
    for (const RCPtr<SetupItem>& item : withoutRulesOfListedGroups(items)) item->copyInto(root.storeItem());
    return session.toBytes();
}

std::vector<RCPtr<SetupItem>> pasteLedRules(Setup& setup, const RCPtr<SetupItem>& targetGroup,
                                            std::span<const char> bytes) {
    Velmora5::Session session;
    if (session.openBytes(bytes) != VM5_ERROR_NONE) {
        appLogError(translate("Velmora could not deserialize data object"));
        return {};
    }
    SetupItemAdaptor copied = SetupItemAdaptor(session.root()).getItem(TID_COPY_DATA, 0);
    if (!copied) {
        appLogError(translate("Velmora data does not appear to be valid copy data"));
        return {};
    }
    // Rules without a target group are dropped here, as the loop over the copied rules
    // dereferences targetGroup.
    if (!targetGroup) copied.setItemCount(TID_LED_RULE, 0);
    const uint16_t display = setup.getDisplayType().id;
    quor::StringList losses;
    const std::vector<RCPtr<SetupItem>> pasted = runAsStep(setup, translate("Paste LED Rules/Groups"), [&] {
        SetupItem& owner = *setup.getInfoItem();
        const RCPtr<SetupGroup> groups = owner.getGroup(TID_LED_GROUP);
        // Must come before the copies are appended, because the names already in the setup are the
        // ones to avoid.
        giveFreeNames(copied, TID_LED_GROUP, groups->items());
        giveFreeNames(copied, TID_LED_RULE, ledRulesOf(owner));
        losses = adaptLedRules(copied, copied.getValueOr<uint16_t>(VID_DISPLAY_TYPE, display), display);
        std::vector<RCPtr<SetupItem>> items;
        for (const SetupItemAdaptor group : copied.childRange(TID_LED_GROUP))
            items.push_back(groups->appendCopyOf(group));
        for (const SetupItemAdaptor rule : copied.childRange(TID_LED_RULE))
            items.push_back(targetGroup->getGroup(TID_LED_RULE)->appendCopyOf(rule));
        for (const RCPtr<SetupItem>& item : items) useNumbers(item);
        return items;
    });
    // The losses were collected inside the step. They are reported one by one after it has ended.
    for (const quor::String& loss : losses) setup.getSetupCheck().addAdhocWarning(loss);
    return pasted;
}

void copyLedRulesToClipboard(const std::vector<RCPtr<SetupItem>>& items) {
    if (wxTheClipboard->IsOpened()) return;
    // The bytes are made before the clipboard is opened, so an exception here doesn't leave it
    // open or change its content.
    const std::vector<char> bytes = ledRulesToBytes(items);
    auto data = std::make_unique<wxCustomDataObject>(ledRulesDataFormat());
    data->SetData(bytes.size(), bytes.data());
    // wxTheClipboard->SetData takes ownership, hence the release(). If the clipboard can't be
    // opened, release() isn't reached and the unique_ptr frees the data.
    if (const wxClipboardLocker clipboard; !!clipboard) wxTheClipboard->SetData(data.release());
}

std::optional<std::vector<char>> ledRulesOnClipboard() {
    if (wxTheClipboard->IsOpened()) return std::nullopt;
    // This can throw, so it runs before the locker opens the clipboard.
    qwx::requireClipboardOwnerAnswers();
    const wxClipboardLocker clipboard;
    if (!clipboard || !wxTheClipboard->IsSupported(ledRulesDataFormat())) return std::nullopt;
    wxCustomDataObject data(ledRulesDataFormat());
    if (!wxTheClipboard->GetData(data)) {
        appLogError(translate("Could not read buffer from data object"));
        return std::nullopt;
    }
    // The buffer belongs to the local data object, so the bytes are copied out before it is
    // destroyed.
    const auto* const bytes = static_cast<const char*>(data.GetData());
    return std::vector<char>(bytes, bytes + data.GetSize());
}
