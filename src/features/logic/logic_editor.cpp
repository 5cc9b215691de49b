/*
 * Shows one channel at a time and picks the page for it by the channel's flags. setChannel stores
 * a guarded pointer and has the watcher follow that channel's setup; a change that the watcher
 * reports runs refresh, which chooses the page anew, gives it the channel, gives the other page
 * null and updates the name. Edits go the other way: a committed name reaches the
 * UnifiedChannelModel through rename, and a pasted sensor is written to the channel's item. Use
 * channel() to read the channel, since `shown` may still point to one whose item is no longer
 * valid.
 */
#include "features/logic/logic_editor.h"

#include <wx/utils.h>

#include "features/logic/logic_editor_page_channel.h"
#include "features/logic/logic_editor_page_notification.h"
#include "features/logic/sensor_entries.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/pickers/sensor_clipboard.h"
#include "setup/store/item_xml.h"
#include "widgets/actions/context_menu.h"
#include "widgets/actions/help_id.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/label.h"
#include "widgets/desktop/clipboard_formats.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/page_container.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

namespace {

/// Reads a sensor of this type from the clipboard. Returns nothing if there is none.
std::optional<CopiedSensor> readSensorOfKind(uint16_t tid) {
    // A clipboard without text gives no message. Text that is refused with an exception does, and
    // both cases return nothing.
    if (!qwx::clipboardText()) return std::nullopt;
    try {
        return readSensorFromClipboard({&tid, 1});
    } catch (const quor::Exception& refusal) {
        showAppMessageBox(refusal.message(), wxOK);
        return std::nullopt;
    }
}

// Tells which references takeInputs replaces: the inputs and the channel that resets the latch.
// RID_SENSOR is ruled out first, so the link to the channel's own sensor stays whatever
// isInputNumber says about it.
bool leadsToInput(const ValueInterface& reference) {
    const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
    return number != RID_SENSOR && (isInputNumber(number) || number == RID_RESET_SOURCE);
}

/// Takes over the copied channel's latch and inputs. In another setup, the inputs are found by their names.
void takeInputs(SetupItem& channel, const SetupItemAdaptor& copied) {
    // The old references must go before the copies are appended, or this loop would remove the new
    // ones too. removeStages needs the number, so it is read while the reference is still in
    // place.
    for (const quor::RCPtr<SetupItem>& reference : channel.getGroup(TID_REFERENCE)->items()) {
        if (!leadsToInput(*reference)) continue;
        removeStages(channel, reference->getValueOr<uint16_t>(VID_RID, 0));
        reference->remove();
    }
    for (const SetupItemAdaptor reference : copied.childRange(TID_REFERENCE)) {
        if (!leadsToInput(reference)) continue;
        const quor::RCPtr<SetupItem> taken = channel.appendCopyOf(reference);
        // A channel must not become its own input. If channel A has B as an input and A is pasted
        // onto B, the copied reference would lead from B to B, so it is removed again.
        const quor::RCPtr<SetupItem> input = channel.getReference(taken->getValueOr<uint16_t>(VID_RID, 0));
        if (input && isSameChannel(channel, *input)) taken->remove();
    }
    for (const uint16_t vid : {VID_LATCH, VID_TIMEOUT_MS_32}) {
        // Empty bytes mean that the copied channel has no such value. The target's own value is
        // then deleted, as otherwise its former latch or timeout would remain.
        const Velmora5::StoredBytes bytes = copied.getBytes(vid);
        bytes.empty() ? channel.deleteValue(vid) : channel.setBytes(vid, {bytes.data(), bytes.size()});
    }
    channel.getGroup(TID_GROUP)->removeAll();
    for (const SetupItemAdaptor entry : copied.childRange(TID_GROUP)) channel.appendCopyOf(entry);
}

} // namespace

// `pages` is the parent of both pages, so it must stay declared before them in the class: members
// are initialised in the order of their declaration, not of this list.
LogicEditor::LogicEditor(wxWindow* parent)
    : Panel(parent),
      nameEdit(new qwx::TextEdit(this)),
      noChannelLabel(new qwx::Label(this)),
      pages(new qwx::PageContainer(this)),
      channelPage(new LogicEditorPageChannel(pages)),
      notificationPage(new LogicEditorPageNotification(pages)),
      nameLabel(new qwx::Label(this)) {
    pages->addPage(channelPage);
    pages->addPage(notificationPage);
    quor::AssignHelpId("LogicEditor/channelNameLabel", nameLabel);
    quor::AssignHelpId("LogicEditor/channelName", nameEdit);
    quor::AssignHelpId("LogicEditor/noChannelSelectedLabel", noChannelLabel);
    noChannelLabel->SetFont(noChannelLabel->GetFont().Bold());
    nameEdit->SetMinSize({GetTextExtent(wxString(L'A', 33)).x + 8, -1});

    auto header = qwx::SizerChain::horizontal();
    header.add(nameLabel, 0, wxALIGN_CENTRE_VERTICAL).add(nameEdit, 1).add(noChannelLabel);
    SetSizer(qwx::SizerChain::vertical().add(header, 0, wxEXPAND).add(pages, 1, wxEXPAND).build());

    nameEdit->committed.connect(this, &LogicEditor::rename);
    watcher.changed.connect(this, &LogicEditor::refresh);
    // Context menu events travel up from child windows, so this handler also serves the pages.
    // Skip() lets the default handling of a text field go on.
    Bind(wxEVT_CONTEXT_MENU, [this](wxContextMenuEvent& event) {
        if (dynamic_cast<wxTextCtrl*>(event.GetEventObject())) return event.Skip(); // has its own menu
        showSensorMenu();
    });
    // No channel is set yet, so this hides the name and the pages and leaves the label that says
    // so.
    refresh();
}

/// Disconnects first, as the name's field may commit its text while it is deleted.
LogicEditor::~LogicEditor() {
    nameEdit->committed.disconnect(this);
    // Taking the channel away also ends an edit in the page's table, while the members of this
    // class still exist.
    channelPage->setChannel(nullptr);
    notificationPage->setChannel(nullptr);
}

// ---- The channel

void LogicEditor::setSetup(const std::shared_ptr<Setup>& setup) {
    // A shown channel stays only if it belongs to the given setup; with a null setup it never
    // does. Without a valid channel, the call also clears a `shown` whose item was removed.
    if (!channel() || &shown->getSetup() != setup.get()) setChannel(nullptr);
}

void LogicEditor::setChannel(Channel* newChannel) {
    // Text that is being typed belongs to the former channel. It is reverted before `shown`
    // changes, since a later commit would give that name to the new channel. Setting the same
    // channel again keeps the text.
    if (shown != newChannel) nameEdit->revert();
    shown = newChannel;
    watcher.watch(channel() ? &shown->getSetup() : nullptr);
    refresh();
}

// An invalid item doesn't clear `shown`. If undo makes the item valid again, the next refresh
// shows the channel again.
Channel* LogicEditor::channel() const {
    return shown && shown->item()->isValid() ? shown.get() : nullptr;
}

LogicEditorPage* LogicEditor::currentPage() const {
    const ChannelFlags flags = channel() ? shown->flags() : 0;
    // Alarm is tested first, so a channel with both flags gets the channel page. No channel counts
    // as no flags and gives null.
    if (flags & ChannelFlag::Alarm) return channelPage;
    return flags & ChannelFlag::ErrorText ? notificationPage : nullptr;
}

bool LogicEditor::isEditable() const {
    return channel() && !(shown->flags() & ChannelFlag::Predefined) &&
           shown->getSetup().getSetupKind() != Setup::Kind::Locked;
}

void LogicEditor::refresh() {
    LogicEditorPage* const page = currentPage();
    // Both pages are set on each refresh, so that the hidden one lets go of its channel.
    channelPage->setChannel(page == channelPage ? channel() : nullptr);
    notificationPage->setChannel(page == notificationPage ? channel() : nullptr);
    pages->showPage(page);

    // shownName is the name last put into the field, not the text in it. If the name is "Oil" and
    // the user has typed "Oil te", an unrelated change leaves the text alone, but an undo that
    // changes the name to "Fuel" replaces it.
    if (shownName != (channel() ? shown->name() : quor::String())) showName();
    nameEdit->Enable(isEditable());
    // Show() returns whether the visibility changed. The layout is done again only if it did for
    // at least one part, and `|=` makes sure that each part gets its call.
    bool isRearranged = noChannelLabel->Show(!channel());
    for (wxWindow* const part : std::initializer_list<wxWindow*>{nameLabel, nameEdit, pages})
        isRearranged |= part->Show(channel());
    if (isRearranged) qwx::layoutFromTop(noChannelLabel);
}

// ---- The channel's name

void LogicEditor::showName() {
    shownName = channel() ? shown->name() : quor::String();
    nameEdit->setText(shownName);
}

void LogicEditor::rename(const quor::String& name) {
    UnifiedChannel* const renamed = isEditable() ? shown->unifiedChannel() : nullptr;
    if (!renamed || name == renamed->name()) return;
    // Guards against the editor being deleted during the rename. Afterwards the field shows the
    // stored name, also if the rename failed.
    const quor::Guard self(this);
    runGuarded(this, [&] { renamed->getSetup().part<UnifiedChannelModel>().renameChannel(*renamed, name); });
    if (self.isAlive()) showName();
}

// ---- The channel's sensor

void LogicEditor::showSensorMenu() {
    qwx::MenuPopup menu;
    menu.append(quor::helpId("actions/context/copySensor").title, FindThemedPng("copy"),
                [this] { copySensor(); })
        ->Enable(channel());
    // Only the presence of text is checked here. Whether it holds a fitting sensor turns out in
    // readSensorOfKind, when the user pastes.
    menu.append(quor::helpId("actions/context/pasteSensor").title, FindThemedPng("paste"),
                [this] { pasteSensor(); })
        ->Enable(canPasteSensor() && qwx::ClipboardFormats::instance().containsText());
    qwx::popUpContextMenu(*this, menu);
}

void LogicEditor::copySensor() {
    if (channel()) runGuarded(this, [this] { copySensorToClipboard(*shown->item()); });
}

void LogicEditor::pasteSensor() {
    if (!canPasteSensor()) return;
    const quor::RCPtr<SetupItem> target = shown->item(); // `shown` may change meanwhile
    runGuarded(this, [&] {
        // The new sensor must have the type of the one that it replaces. Without a former sensor,
        // type 0 is asked for.
        const quor::RCPtr<SetupItem> former = target->getReference(RID_SENSOR);
        const std::optional<CopiedSensor> copied = readSensorOfKind(former ? former->getTid() : 0);
        // `target` keeps the item alive but not in its setup, so its validity is checked after the
        // clipboard was read.
        if (!copied || !copied->item || !target->isValid()) return;
        const quor::String stepName = quor::translate("Paste sensor on channel %0");
        runAsStep(target->getSetup(), stepName.arg(target->getString(VID_NAME)), [&] {
            ::pasteSensor(*target, copied->item);
            if (copied->channel) takeInputs(*target, copied->channel);
            // The repair comes last because takeInputs replaces the entries, and inside the step
            // so that one undo reverts it all. The flags are computed from `target`, as `shown`
            // may be another channel by now.
            if (computeChannelFlags(*target) & ChannelFlag::ErrorText)
                NotificationMessages(target).repairEntries();
        });
    });
}
