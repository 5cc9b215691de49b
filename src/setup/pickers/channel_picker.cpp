/*
 * Lets the user choose a channel by typing, from suggestions, by dropping or in a dialog.
 * Suggestions, drops and the dialog lead to chooseListed, typed names to acceptName, and both go
 * on to choose and setChannel. There the channel is stored, the text is refreshed, and
 * channelChanged is emitted if the channel is a new one. Without a channel, the field can show a
 * substitute text, such as that of a lost channel. Slots may destroy the picker, so methods that
 * go on after a signal hold a guard.
 */
#include "setup/pickers/channel_picker.h"

#include <utility>

#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_list_data.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dragging/drag_drop_event.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/destroy_later.h"
#include "widgets/windows/unread_text.h"

using quor::ModelIndex;
using quor::String;

namespace {

/// Creates an object for the bytes of dropped channels. The picker looks up the channels after the drop.
wxDataObject* createDroppedData() {
    // The drop target is created before the picker has a list, so there is no setup yet for a
    // ChannelListCopyData. These objects only hold the bytes.
    auto* const data = new wxDataObjectComposite;
    data->Add(new wxCustomDataObject(ChannelListCopyData::channelListFormat()), true);
    data->Add(new wxCustomDataObject(NameListClipboardData::nameListFormat()));
    data->Add(new wxTextDataObject);
    return data;
}

/// Accepts channels and their names. Tints the field while something is dragged over it.
class ChannelDropTarget final : public wxDropTarget {
  public:
    explicit ChannelDropTarget(ChannelPicker& picker) : wxDropTarget(createDroppedData()), picker(picker) {}

    wxDragResult OnEnter(wxCoord, wxCoord, wxDragResult) override {
        constexpr double share = 0.3;
        picker.edit->SetBackgroundColour(qwx::windowHighlightTint(share));
        // Accepts the drag whatever it contains, as wxWidgets hands over the data only in OnData.
        return wxDragCopy;
    }
    wxDragResult OnDragOver(wxCoord, wxCoord, wxDragResult) override { return wxDragCopy; }
    void OnLeave() override { picker.edit->SetBackgroundColour(wxNullColour); }
    wxDragResult OnData(wxCoord, wxCoord, wxDragResult) override {
        // Removes the tint, which would remain if no OnLeave comes with the drop.
        OnLeave();
        // Fills the data object. Only after this is the received format known.
        if (!GetData()) return wxDragNone;
        const auto& data = static_cast<const wxDataObjectComposite&>(*m_dataObject);
        const wxDataObjectSimple* const received =
            data.GetObject(data.GetReceivedFormat(), wxDataObject::Set);
        return received && picker.drop(*received) ? wxDragCopy : wxDragNone;
    }

  private:
    ChannelPicker& picker;
};

/// Finds a channel by a typed name. Ignores the case, and accepts the name with or without units.
UnifiedChannel* findNamed(const ChannelFilterModel* list, const String& name) {
    if (!list) return nullptr;
    // The list's own search comes first. Only if it finds nothing does the loop take the first
    // channel whose name or label matches in any case, such as "RPM" for "rpm".
    if (UnifiedChannel* const named = list->findByName(name)) return named;
    for (int row = 0; row < list->rowCount(); ++row) {
        UnifiedChannel* const channel = list->getChannel(row);
        if (channel->name().IsSameAs(name, false) || channel->label().IsSameAs(name, false)) return channel;
    }
    return nullptr;
}

/// Returns the text of the label before a control in its form.
String labelOf(const wxWindow& control) {
    const qwx::Label* before = nullptr;
    if (!control.GetContainingSizer()) return {};
    for (const wxSizerItem* const item : control.GetContainingSizer()->GetChildren()) {
        if (item->GetWindow() == &control) return before ? String(before->GetLabelText()) : String();
        // Becomes null again at each item that isn't a label, so only a label directly before the
        // control counts. With a spacer between them, the result is empty.
        before = dynamic_cast<const qwx::Label*>(item->GetWindow());
    }
    return {};
}

/// The only open dialog that isn't modal, or null.
quor::GuardedPtr<ChannelSelectionDialog> openList;

} // namespace

ChannelPicker::ChannelPicker(wxWindow* parent, int options, long style)
    : ButtonEdit(parent, {}, L"\u2026", style),
      propertiesButton(createPropertiesButton(options)),
      offersNone(!(options & WithoutNone)),
      offered(offersNone ? std::optional(String()) : std::nullopt),
      suggestions(edit, this) {
    constexpr int roomAroundText = 30;
    const int height = edit->GetMinSize().y;
    // Changes only the minimum width. If the letter A is 8 pixels wide, it is 15 * 8 + 30 = 150.
    edit->SetMinSize({qwx::MeasureDc().GetTextExtent(wxString('A', 15)).x + roomAroundText, height});
    Fit();
    suggestions.setModel(&offered);
    suggestions.filter = qwx::SuggestionFilter::AllWithoutText;
    // Reads the excluded channel at each call, so setExcludedChannel needn't update the
    // suggestions.
    suggestions.excludes = [this](const ModelIndex& index) {
        return excluded && offered.channelAt(index.row()) == excluded->unifiedChannel();
    };
    bindEvents();
}

ChannelPicker::~ChannelPicker() {
    // A slot of the dialog's own signal may be what destroys the picker, so the dialog isn't
    // deleted at once.
    qwx::destroyLater(dialog.get());
}

// Returns null if neither option is set. If both are set, the icon wins. Runs while the fields are
// still being initialized, so it may use only the base class.
qwx::Button* ChannelPicker::createPropertiesButton(int options) {
    if (!(options & (PropertiesIcon | PropertiesText))) return nullptr;
    constexpr int gap = 2;
    auto* const properties = options & PropertiesIcon ? new qwx::Button(this, FindThemedPng("properties"))
                                                      : new qwx::Button(this, quor::translate("Properties"));
    GetSizer()->AddSpacer(gap);
    GetSizer()->Add(properties, 0, wxEXPAND);
    return properties;
}

void ChannelPicker::bindEvents() {
    edit->edited.connect(this, [this](const String& text) {
        // The suggestions must be shown first, as the code below sets the selection in their grid.
        suggestions.showSuggestions(text, GetScreenRect());
        // Selects the channel whose whole name was typed, as longer names may begin in the same way.
        UnifiedChannel* const typed = findTyped(String::fromTrimmed(text));
        if (typed && suggestions.isPopupShown())
            suggestions.popupGrid().setSelectionFrom(quor::ModelSelection(offered.indexOf(typed)), offered);
        // Leaving an empty field must keep the channel, so no suggestion is selected.
        if (text.empty() && !offersNone) suggestions.popupGrid().clearSelection();
    });
    // Uses the same search as acceptName, so a name counts as complete if that method would accept
    // it. An empty text is complete, too: it means no channel or leaves the present one.
    edit->isComplete = [this](const String& text) {
        const String name = String::fromTrimmed(text);
        return name.empty() || findTyped(name);
    };
    edit->committed.connect(this, &ChannelPicker::acceptName);
    edit->focusGained.connect(this, &ChannelPicker::beginTyping);
    // Without the focus, the field shows the label instead of the name. An unfinished text stays,
    // so the user can go on typing later.
    edit->focusLost.connect(this, [this] {
        suggestions.close();
        if (!edit->isUnfinished()) refreshText();
    });
    edit->Bind(wxEVT_KEY_DOWN, [this](wxKeyEvent& event) {
        // The list opens at the present channel. Without a channel the index is invalid.
        const ModelIndex held = selected ? offered.indexOf(selected.get()) : ModelIndex();
        if (suggestions.openByArrow(event, GetScreenRect(), held))
            return edit->SelectAll(); // the user can type over the text
        // Accepting a suggestion emits signals, and a slot may destroy the picker.
        const quor::Guard self(this);
        suggestions.onKeyDown(event);
        // Tab accepts the highlighted channel, and also goes to the next field.
        if (self.isAlive() && event.GetKeyCode() == WXK_TAB) event.Skip();
    });
    edit->Bind(wxEVT_MOUSEWHEEL, &qwx::AutoCompleteHandler::onMouseWheel, &suggestions);
    suggestions.accepted.connect(this, &ChannelPicker::acceptSuggestion);
    button->setAcceptsFocus(false); // Tab skips the button
    // Typing is finished first, so the dialog starts with the channel that results from it. The
    // slots called by this may destroy the picker.
    button->clicked.connect(this, [this] {
        const quor::Guard self(this);
        edit->finish();
        if (self.isAlive()) showSelectionDialog();
    });
    edit->SetDropTarget(new ChannelDropTarget(*this));
    // These events come beside the drop target of wxWidgets. Both ways end in drop.
    edit->Bind(qwx::EVT_DRAG_OVER, &ChannelPicker::onDrag, this);
    edit->Bind(qwx::EVT_DRAG_DROP, &ChannelPicker::onDrag, this);
}

// ---- Dropping

Channel* ChannelPicker::firstChannelIn(const wxDataObject& data) const {
    // Dropped channels are looked up in the setup of the list, so nothing can be accepted without
    // one.
    Setup* const setup = list ? list->getSetup() : nullptr;
    if (!setup) return nullptr;
    ChannelListCopyData known(*setup);
    const std::vector<Channel*> channels =
        qwx::transferData(data, known) ? known.channels() : std::vector<Channel*>();
    // Only the first channel is taken if several are dropped. The vector is empty if the data
    // can't be read or the setup has none of the channels.
    return channels.empty() ? nullptr : channels.front();
}

bool ChannelPicker::drop(const wxDataObject& data) {
    Channel* const channel = firstChannelIn(data);
    if (channel) chooseListed(channel);
    // Uses only a local variable, as the slots that chooseListed calls may have destroyed the
    // picker.
    return channel != nullptr;
}

void ChannelPicker::onDrag(qwx::DragDropEvent& event) {
    const wxDataObject* const data = event.dataObject();
    // Only the drop itself chooses the channel. While the mouse moves, the data are just checked,
    // so that the result can show whether they would be taken.
    const bool isTaken =
        data && (event.GetEventType() == qwx::EVT_DRAG_DROP ? drop(*data) : firstChannelIn(*data) != nullptr);
    if (isTaken) event.setResult(wxDragCopy);
}

void ChannelPicker::setModel(quor::RefCountedGuardedPtr<ChannelFilterModel> newList) {
    // An open dialog still shows the former list.
    if (list != newList) closeDialog();
    if (list) list->changed.disconnect(this);
    list = std::move(newList);
    offered.setSource(list.get());
    const auto follow = [this] {
        updateEnabled();
        // The channel may have been renamed. A text that the user is typing isn't replaced.
        if (selected && !edit->HasFocus() && edit->text() != channelText()) refreshText();
    };
    if (list) list->changed.connect(this, follow);
    // The channel stays selected even if the new list lacks it, but the field may then have to be
    // disabled.
    updateEnabled();
}

// ---- The channel

void ChannelPicker::setChannel(Channel* channel, const std::optional<LostChannel>& lost) {
    // The picker stores the unified channel. Two channels that belong to the same one therefore
    // count as no change.
    UnifiedChannel* const family = channel ? channel->unifiedChannel() : nullptr;
    const bool wasMultiple = std::exchange(isMultiple, false);
    // Leaving the state of several channels is a change in any case. setMultiple has reset the
    // channel, so setting null afterwards would otherwise look as if nothing had happened.
    const bool isNew = wasMultiple || selected != family;
    if (wasMultiple) edit->clearMultiple();
    selected = family;
    // A lost channel matters only if there is no real one.
    isMissing = lost && !family;
    substitute = isMissing ? lostChannelText(lost) : String();
    refreshText();
    // The text is refreshed even for the same channel, as the substitute may differ. Only the
    // signal is left out.
    if (!isNew) return;
    updateEnabled();
    // Comes last, so that slots see the new state and nothing here is used after them.
    channelChanged.emit(family);
}

void ChannelPicker::setChannelItem(const quor::RCPtr<SetupItem>& item,
                                   const std::optional<LostChannel>& lost) {
    setChannel(item ? channelOfItem(item) : nullptr, lost);
    // An item without a channel is shown by its own name. This must follow setChannel, which
    // resets the substitute. The text of a lost channel is kept.
    if (channel() || isMissing || !item) return;
    substitute = item->getString(VID_NAME);
    refreshText();
}

void ChannelPicker::setReferenceOf(const quor::RCPtr<SetupItem>& owner, uint16_t number) {
    if (!owner || !owner->isValid()) return clearChannel();
    const std::optional<LostChannel> lost = findLostChannel(*owner, number);
    if (lost && lost->name.empty()) return clearChannel(); // there are filters, but no input
    setChannelItem(InputModifierChain(owner, number).source(), lost);
}

/// Sets the user's choice. Also reports a change if "no channel" replaces a missing channel.
void ChannelPicker::choose(Channel* channel) {
    // While a channel is missing, the selected one is already null, so setChannel sees no change
    // and emits nothing. This must be read before that call, which resets isMissing.
    const bool drops = isMissing && !channel;
    setChannel(channel);
    if (drops) channelChanged.emit(nullptr);
}

void ChannelPicker::chooseListed(Channel* channel) {
    const quor::Guard self(this);
    choose(channel);
    if (self.isAlive()) qwx::tellChoice(*this);
}

void ChannelPicker::setChannelFromList(const String& name) {
    // A name that the list lacks clears the picker.
    setChannel(list ? list->findByName(name) : nullptr);
}

// Emits no signal. The flag keeps refreshText from replacing the text until setChannel ends this
// state.
void ChannelPicker::setMultiple() {
    selected.reset();
    substitute.clear();
    isMissing = false;
    isMultiple = true;
    ButtonEdit::setMultiple();
}

SetupChannel* ChannelPicker::selectedSetupChannel() const {
    return selected ? selected->firstMatching(ChannelFlag::Numeric) : nullptr;
}

quor::RCPtr<SetupItem> ChannelPicker::selectedChannelItem() const {
    const SetupChannel* const member = selectedSetupChannel();
    return member ? member->item() : nullptr;
}

// ---- Its text

String ChannelPicker::channelText() const {
    // With the focus this is the plain name, which the user can edit. Otherwise it is the label,
    // which can include the units.
    if (!selected) return substitute;
    return edit->HasFocus() ? selected->name() : selected->label();
}

/// Shows the channel's text.
void ChannelPicker::refreshText() {
    if (!isMultiple) edit->setText(channelText());
}

/// Removes the units from the text, as the user types only the name.
void ChannelPicker::beginTyping() {
    if (edit->isUnfinished()) return; // the user had begun to type before a dialog took the focus
    const long caret = edit->GetInsertionPoint();
    refreshText();
    // The name may be shorter than the label that was clicked. If the caret was at 12 and the name
    // has 5 letters, it goes to 5.
    edit->SetInsertionPoint(std::min(caret, edit->GetLastPosition()));
}

void ChannelPicker::acceptSuggestion(const ModelIndex& index) {
    chooseListed(offered.channelAt(index.row()));
}

UnifiedChannel* ChannelPicker::findTyped(const String& name) const {
    UnifiedChannel* const named = findNamed(list.get(), name);
    // The excluded channel counts as not found, just as the suggestions leave it out.
    return named && excluded && named == excluded->unifiedChannel() ? nullptr : named;
}

/// Chooses the channel with this name. If there is none, restores the name of the present channel.
void ChannelPicker::acceptName(const String& text) {
    const String name = String::fromTrimmed(text);
    if (name.empty()) {
        // If the picker must have a channel, an empty text changes nothing, and the channel's name
        // returns when the field loses the focus.
        if (offersNone) choose(nullptr);
        return;
    }
    if (UnifiedChannel* const named = findTyped(name)) return choose(named);
    Setup* const setup = list ? list->getSetup() : nullptr;
    // Searches all channels of the setup, but only to find the right message. The channel isn't
    // chosen.
    const UnifiedChannel* const unlisted =
        setup ? setup->part<UnifiedChannelModel>().findByName(name) : nullptr;
    const bool isExcluded = unlisted && excluded && unlisted == excluded->unifiedChannel();
    const char* const reason =
        unlisted ? "This field takes channels of another kind than \"%0\"." : "There is no channel \"%0\".";
    // Must come before the text is replaced below. No reason is given for the excluded channel, as
    // neither message would fit.
    qwx::noteUnreadText(*edit, text, isExcluded ? String() : quor::translate(reason).arg(name).text());
    // refreshText does nothing in the state of several channels, so the base class must restore
    // the display.
    if (isMultiple)
        ButtonEdit::setMultiple();
    else
        refreshText();
}

// ---- Whether it can be used

void ChannelPicker::setDisabledWhenUnlisted(bool on) {
    disabledWhenUnlisted = on;
    updateEnabled();
}

bool ChannelPicker::Enable(bool enable) {
    // The caller's wish is stored separately. A field that is disabled because of its channel can
    // thus be enabled again when the list contains the channel.
    isWanted = enable;
    return updateEnabled();
}

bool ChannelPicker::updateEnabled() {
    // An empty picker doesn't count as unlisted. Without a list, every selected channel does.
    const bool isUnlisted = disabledWhenUnlisted && selected && !(list && list->contains(selected.get()));
    return ButtonEdit::Enable(isWanted && !isUnlisted);
}

// ---- The dialog

void ChannelPicker::setExcludedChannel(Channel* channel) {
    // An open dialog was given the former exclusion, so it is closed if that changes.
    if (excluded != channel) closeDialog();
    excluded = channel;
}

void ChannelPicker::closeDialog() {
    // A modal dialog is only cancelled, as runSelectionDialog is still waiting for it and destroys
    // it afterwards.
    if (dialog && dialog->IsModal()) return dialog->cancel();
    qwx::destroyLater(dialog.get());
    dialog.reset();
}

// Returns a dialog that isn't shown yet, or null without a list. The callers decide whether it is
// modal.
ChannelSelectionDialog* ChannelPicker::openDialog() {
    if (!list) return nullptr;
    closeDialog();
    dialog = new ChannelSelectionDialog(this, list, {.offersNone = offersNone, .isMultiple = choosesSeveral});
    dialog->setExcludedChannel(excluded.get());
    dialog->selectChannel(channel());
    dialog->accepted.connect(this, &ChannelPicker::takeFromDialog);
    return dialog.get();
}

void ChannelPicker::showSelectionDialog() {
    // All pickers share this pointer, so opening a dialog here also closes that of another picker.
    if (openList) openList->cancel();
    if (!openDialog()) return;
    openList = dialog;
    const String label = labelOf(*this);
    if (!label.empty()) dialog->SetTitle(dialog->GetTitle() + L" - " + label);
    // Closes the dialog when another page hides the picker.
    dialog->Bind(wxEVT_IDLE, [this, self = quor::Guard(this)](wxIdleEvent& event) {
        event.Skip();
        // The dialog is destroyed with a delay, so this may still run when the picker is gone.
        if (self.isAlive() && !IsShownOnScreen()) closeDialog();
    });
    // No caller waits for this dialog, so it must destroy itself at the end.
    dialog->setDestroyWhenEnded(true);
    dialog->Show();
}

int ChannelPicker::runSelectionDialog() {
    if (!openDialog()) return wxID_CANCEL;
    // The slots that run while the dialog is open may replace the field or destroy the picker. The
    // local pointer still leads to the right dialog, and becomes null if that is gone.
    const quor::GuardedPtr<ChannelSelectionDialog> shown = dialog;
    const int answer = shown->ShowModal();
    qwx::destroyLater(shown.get());
    return answer;
}

void ChannelPicker::takeFromDialog() {
    // Read before any signal is emitted, as a slot may close the dialog.
    const std::vector<UnifiedChannel*> chosen = dialog->selectedChannels();
    const quor::Guard self(this);
    chooseListed(chosen.empty() ? nullptr : chosen.front());
    // Comes after the first channel has been chosen, and reports all of them, including that one.
    if (self.isAlive() && choosesSeveral) channelsChosen.emit(chosen);
}
