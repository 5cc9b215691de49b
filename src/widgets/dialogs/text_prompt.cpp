#include "widgets/dialogs/text_prompt.h"

#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/custom_dialog.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

/// A message above a text box, with the buttons "OK" and "Cancel".
class TextPrompt : public CustomDialog {
  public:
    TextPrompt(wxWindow* parent, const quor::String& caption, const quor::String& message, const Icon& icon,
               const quor::String& text)
        : CustomDialog(parent, titleFor(caption), message), edit(new TextEdit(this, text)) {
        if (!icon.isEmpty()) setIcon(icon);
        addRow(1);
        constexpr int roomForTitle = 280;
        edit->SetMinSize({roomForTitle, edit->GetMinSize().y});
        addWindow(edit, 1, wxALL, 5);
        setConfirmedByFields();
    }

    quor::String ask() {
        addRow();
        addStretch();
        addRow();
        addWindow(new LabelDivider(this), 1, wxALL, 0);
        addButtons({{wxID_OK, {}, DialogButton::Default, wxALIGN_CENTER},
                    {wxID_CANCEL, {}, DialogButton::Plain, wxALIGN_CENTER}});
        App::postToMainThread(edit, [edit = edit] { // later, as an opening dialog sets the focus itself
            edit->SetFocus();
            edit->SelectAll();
        });
        return ShowModal() == wxID_OK ? edit->text() : quor::String();
    }

    TextEdit* const edit;

  private:
    static quor::String titleFor(const quor::String& caption) {
        const quor::String program = quor::product::title;
        return caption.empty() ? program : caption + " - " + program;
    }
};

} // namespace

quor::String textInputDialog(const quor::String& message, const quor::String& defaultText, const Icon& icon,
                             wxWindow* parent, const quor::String& caption) {
    return TextPrompt(parent, caption, message, icon, defaultText).ask();
}

quor::String msgbox::AppGetPasswordFromUser(wxWindow* parent, const quor::String& message, const Icon& icon,
                                            const quor::String& caption) {
    TextPrompt prompt(parent, caption, message, icon, {});
    prompt.edit->setPassword(true);
    auto* show = new CheckBox(&prompt, quor::translate("Show"));
    show->clicked.connect(prompt.edit, [&](bool shown) { prompt.edit->setPassword(!shown); });
    prompt.addWindow(show, 0, wxRIGHT | wxTOP | wxBOTTOM, 5);
    return prompt.ask();
}

} // namespace qwx
