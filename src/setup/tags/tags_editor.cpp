/*
 * Edits the tags of one item with a picker to add tags and a row of buttons to remove them. Both
 * act on the `tags` model, whose `changed` signal leads to an update of the buttons. A typed name
 * goes through `addTypedTag`, which checks it and may define it in the setup before the item gets
 * it. Typed names and updates are handled in posted calls, after the signals that caused them have
 * returned.
 */
#include "setup/tags/tags_editor.h"

#include <exception>

#include <wx/wrapsizer.h>

#include "framework/base/translate.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup_item.h"
#include "setup/tags/tag_definitions_model.h"
#include "setup/tags/tag_list.h"
#include "setup/tags/tag_picker.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"
#include "widgets/windows/run_guarded.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

constexpr int gap = 5; // between the buttons, and around their texts

} // namespace

/// Shows a tag with a button to remove it.
class TagButton final : public qwx::Panel {
  public:
    explicit TagButton(wxWindow* parent)
        : Panel(parent, wxBORDER_SIMPLE | wxTAB_TRAVERSAL), label(new qwx::Label(this)) {
        setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_WINDOW));
        auto* const close = new qwx::Button(this, FindThemedPng("close"), {}, wxBORDER_NONE);
        // Sends the text shown at the time of the click, as `updateButtons` reuses a button for
        // different tags.
        close->clicked.connect(this, [this] { closeRequested.emit(text()); });
        auto* const row = new wxBoxSizer(wxHORIZONTAL);
        row->Add(label, 0, wxALIGN_CENTER_VERTICAL | wxLEFT | wxRIGHT, gap);
        row->Add(close, 0, wxEXPAND);
        SetSizer(row);
    }

    const quor::Signal<const String&> closeRequested;

    String text() const { return label->GetLabelText(); }
    void setText(const String& text) {
        if (text == this->text()) return;
        label->SetLabelText(text);
        // The cached size belongs to the old text. Without this call the sizer would go on using
        // the old width.
        InvalidateBestSize();
        Layout();
    }

  private:
    qwx::Label* const label;
};

TagsEditor::TagsEditor(wxWindow* parent, const RCPtr<SetupItem>& item)
    : Panel(parent),
      item(item),
      tags(item),
      picker(new TagPicker(this, item->getSetup())),
      buttonArea(new qwx::Panel(this)) {
    quor::AssignHelpId("TagsEditor/tagPicker", picker);
    // The field is read later, as the picker first adds a known tag and clears the field.
    picker->textBox().committed.connect(
        this, [this] { qwx::App::postToMainThread(this, [this] { addTypedTag(); }); });
    Bind(wxEVT_TEXT_ENTER, [](wxCommandEvent&) {}); // Enter adds a tag, and must not end a dialog
    picker->textPicked.connect(this, [this](const String& name) {
        // With the field empty, a posted `addTypedTag` finds no name and doesn't handle the same
        // tag again.
        picker->clear();
        if (!name.empty()) tags.addTag(name);
    });
    picker->tagsPicked.connect(&tags, &TagsModel::addTags);
    tags.changed.connect(this, &TagsEditor::updateLater);

    buttonArea->SetSizer(new wxWrapSizer(wxHORIZONTAL, wxREMOVE_LEADING_SPACES));
    buttonArea->Bind(wxEVT_SIZE, &TagsEditor::onButtonsResized, this);
    SetSizer(qwx::SizerChain::vertical().add(picker, 0, wxEXPAND).add(buttonArea, 1, wxEXPAND).build());
    updateButtons();
}

// Adds the typed tag. The editor may be destroyed while a message is open.
void TagsEditor::addTypedTag() {
    const String name = String::fromTrimmed(picker->textBox().text());
    // Cleared before any message opens, as the text could otherwise be committed again when the
    // field loses the focus.
    picker->clear();
    if (name.empty() || tags.hasTag(name)) return;
    if (!isValidTagName(name)) {
        showErrorMessageBox(
            translate("The tag name \"%0\" is not valid - it may only contain alphanumeric characters, "
                      "spaces, or any of '+-._', with a maximum of 32 characters.")
                .arg(name),
            this);
        return;
    }

    // This reference keeps the item alive if the editor is destroyed during the question. After
    // the question, the item is used only through it, and not through the members.
    const RCPtr<SetupItem> taggedItem = item;
    const quor::Guard self(this);
    const bool isDefined = getTagDefinitionsModel(item->getSetup()).contains(name);
    const String question =
        translate("The tag '%0' has not been defined.  Create a new tag definition?").arg(name);
    if (!isDefined && AppMessageBox(question, wxYES_NO | wxICON_QUESTION, this) != wxID_YES) return;
    // The item may have been removed from the setup while the question was open, even though the
    // object still exists.
    if (!taggedItem->isValid()) return;
    // Holds the failure until the step has ended. The item gets its tag all the same, and no
    // message opens in the middle of the step.
    std::exception_ptr failure;
    const String step = translate("Add tag \"%0\" to %1").arg(name).arg(taggedItem->displayName());
    runAsStep(taggedItem->getSetup(), step, [&] {
        try {
            if (!isDefined) getTagDefinitionsModel(taggedItem->getSetup()).defineTag(name);
        } catch (const quor::Exception&) {
            failure = std::current_exception(); // the definition is in the setup, but not in the user's file
        }
        // Uses a temporary model, as the member `tags` is gone if the editor was destroyed.
        TagsModel(taggedItem).addTag(name);
    });
    // Without the editor, the message is shown with no parent window.
    if (failure) runGuarded(self.isAlive() ? this : nullptr, [&] { std::rethrow_exception(failure); });
}

void TagsEditor::updateLater() {
    // Several changes in a row cause one update: the first call posts it, and the others return
    // here until `updateButtons` clears the flag.
    if (std::exchange(isUpdatePending, true)) return;
    // Posted because the change may come from a click on the very button that the update destroys.
    qwx::App::postToMainThread(this, [this] { updateButtons(); });
}

void TagsEditor::updateButtons() {
    // Cleared first, so that a change during the update posts another one.
    isUpdatePending = false;
    const quor::StringList& names = tags.rows();
    while (buttons.size() > names.size()) {
        // Destroying the window also takes it out of the sizer of its parent.
        buttons.back()->Destroy();
        buttons.pop_back();
    }
    while (buttons.size() < names.size()) {
        auto* const button = new TagButton(buttonArea);
        button->closeRequested.connect(&tags, &TagsModel::removeTag);
        buttonArea->GetSizer()->Add(button, 0, wxRIGHT | wxBOTTOM, gap);
        buttons.push_back(button);
    }
    // Buttons are matched to tags by position. If Rain is removed from Race, Rain, Night, the
    // third button is destroyed and the second one changes from Rain to Night.
    for (size_t i = 0; i < names.size(); ++i) buttons[i]->setText(names[i]);
    fitHeight();
    qwx::layoutFromTop(this);
}

void TagsEditor::onButtonsResized(wxSizeEvent& event) {
    event.Skip();
    const int before = buttonArea->GetMinHeight();
    fitHeight();
    // Only a different number of lines or line height needs a new layout. Without this test, each
    // layout that resizes the area could cause the next one.
    if (buttonArea->GetMinHeight() == before) return;
    // The layout is updated later, as the sizers are being calculated now.
    CallAfter([this] { qwx::layoutFromTop(this); });
}

void TagsEditor::fitHeight() {
    wxSizer* const lines = buttonArea->GetSizer();
    // The sizer must know the available width to break its lines. Only then does `CalcMin` return
    // the height of all of them.
    lines->InformFirstDirection(wxHORIZONTAL, buttonArea->GetClientSize().x, wxDefaultCoord);
    // The width of 0 lets the area become narrower than its buttons, which then wrap. Without tags
    // it takes up no height.
    buttonArea->SetMinSize({0, buttons.empty() ? 0 : lines->CalcMin().y});
}
