/*
 * Builds a dialog from a description: a main panel with icon, texts and command links, then an
 * optional separator and an optional footer with check boxes and buttons. The constructor creates
 * the areas, fills them and, unless told otherwise, lays them out. Command links and footer
 * buttons alike go through `bindDialogButton`, which turns a click into the dialog's result.
 */
#include "widgets/dialogs/task_dialog.h"

#include <wx/stockitem.h>

#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/task_button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/heading_style.h"
#include "widgets/windows/modal_dialogs.h"

namespace qwx {

void bindDialogButton(Dialog& dialog, ButtonBase& button, const DialogButton& description) {
    const int id = button.GetId();
    // The flags are compared as a whole, not bit by bit, so a button is either the default or
    // stays open, not both.
    if (description.flags == DialogButton::StaysOpen) {
        // Keeps the event from ending the dialog. Handlers that are bound later get it first.
        dialog.Bind(wxEVT_BUTTON, [](wxCommandEvent&) {}, id);
    } else {
        button.clicked.connect(&dialog, [&dialog, id] {
            // Asked at the time of the click, because buttons are bound in the constructor, before
            // it is known whether the dialog will be modal.
            if (dialog.IsModal()) {
                endModalDialog(dialog, id);
            } else {
                dialog.endDialog(id);
            }
        });
    }
    if (description.flags == DialogButton::Default) {
        // If several descriptions have `Default`, the one bound last wins. In a task dialog the
        // footer is filled after the command links, so its default button takes precedence.
        button.SetFocus();
        button.SetDefault();
    }
}

namespace {

constexpr int gap = defaultBorder();

// Shared by the dialog, the main panel and the icon, so that no edges show between them.
SmartColour mainColour() {
    return isDarkTheme() ? SmartColour(wxSYS_COLOUR_APPWORKSPACE) : SmartColour(*wxWHITE);
}

/// Returns a colour that is a little darker than the footer.
wxColour separatorColour() {
    const wxColour footer = systemColour(isDarkTheme() ? wxSYS_COLOUR_BTNSHADOW : wxSYS_COLOUR_BTNFACE);
    // Takes four fifths of each part, for example 240 * 4 / 5 = 192. The product 960 wouldn't fit
    // into a byte, so the sum is done in `int`.
    const auto darker = [](int part) { return static_cast<unsigned char>(part * 4 / 5); };
    return {darker(footer.Red()), darker(footer.Green()), darker(footer.Blue())};
}

Panel* createSeparator(wxWindow* parent) {
    auto* line = new Panel(parent, wxBORDER_NONE);
    line->SetBackgroundColour(separatorColour());
    // Equal minimum and maximum heights keep the line one pixel high, while its width is left to
    // the sizer.
    line->SetMinSize({wxDefaultCoord, 1});
    line->SetMaxSize({wxDefaultCoord, 1});
    return line;
}

quor::String labelOf(const DialogButton& button) {
    // An own label goes before the stock label. An id that is not a stock id, such as `wxID_ANY`,
    // gives "_" if the label is empty.
    if (!button.label.empty()) return button.label;
    return wxIsStockID(button.id) ? quor::String(wxGetStockLabel(button.id, wxSTOCK_NOFLAGS)) : "_";
}

CheckBox* createCheckBox(wxWindow* parent, const quor::String& label, bool checked,
                         const quor::String& toolTip) {
    auto* box = new CheckBox(parent, label);
    box->SetValue(checked);
    box->SetToolTip(toolTip);
    return box;
}

} // namespace

// The areas are created in the order in which the header declares them. Areas that the description
// leaves out are null, and stay so for the dialog's life as the pointers are const.
TaskDialog::TaskDialog(wxWindow* parent, const TaskDialogDescription& description)
    : Dialog(parent, description.title, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      mainPanel(new Panel(this)),
      separator(description.showSeparator ? createSeparator(this) : nullptr),
      footer(description.showFooter ? new Panel(this) : nullptr) {
    SetBackgroundColour(mainColour());
    mainPanel->setBackgroundSmartColour(mainColour());
    fillMainPanel(description);
    if (footer) fillFooter(description);
    // The panels are filled by now but the dialog has no sizer. The creator has to set one, and to
    // fit and centre the dialog.
    if (!description.layoutNow) return;
    SetSizerAndFit(SizerChain::vertical(0)
                       .add(mainPanel, 1, wxEXPAND)
                       .add(separator, 0, wxEXPAND)
                       .add(footer, 0, wxEXPAND)
                       .build());
    CentreOnParent();
}

void TaskDialog::fillMainPanel(const TaskDialogDescription& description) {
    auto* icon = new ImageWidget(mainPanel, description.icon);
    icon->setBackgroundSmartColour(mainColour());
    // Escaped so that a "&" in the caller's text is shown and doesn't mark a shortcut key. The
    // content below needs the same.
    auto* heading = new Label(mainPanel, wxControl::EscapeMnemonics(description.mainInstruction));
    heading->SetFont(mainInstructionFont(*this));
    heading->SetForegroundColour(mainInstructionColour());
    auto* content = new Label(mainPanel, wxControl::EscapeMnemonics(description.content));
    if (description.contentWrapWidth >= 0) content->Wrap(description.contentWrapWidth);
    content->setRelayoutOnResize(description.contentRelayout);

    auto* links = new wxBoxSizer(wxVERTICAL);
    for (const auto& link : description.commandLinks) {
        // The link's id becomes the id of the button, which `bindDialogButton` reads back as the
        // result.
        auto* button = new TaskButton(mainPanel, link.id, link.icon, {labelOf(link), link.note, {}});
        links->Add(button, 0, wxEXPAND);
        links->AddSpacer(5);
        bindDialogButton(*this, *button, link);
    }

    auto* texts = SizerChain::vertical(gap).add(heading, 0, wxEXPAND).add(content, 0, wxEXPAND).build();
    // The stretching spacer below the icon takes up the spare height, so the icon stays at the top
    // beside a longer text.
    auto* top = SizerChain::horizontal(gap)
                    .addSpacer(gap)
                    .add(SizerChain::vertical(gap).add(icon).addSpacer(0, 1), 0, wxEXPAND)
                    .addSpacer(gap)
                    .add(texts)
                    .addSpacer(gap)
                    .build();
    auto* choices =
        SizerChain::horizontal(gap).addSpacer(2 * gap).add(links, 1, wxEXPAND).addSpacer(2 * gap).build();
    auto* column = SizerChain::vertical(gap).add(top).addSpacer(2 * gap).add(choices, 1, wxEXPAND).build();
    mainPanel->SetSizer(SizerChain::vertical(0).add(column, 1, wxEXPAND | wxALL, gap).build());
}

void TaskDialog::fillFooter(const TaskDialogDescription& description) {
    if (!description.checkBoxLabel.empty()) {
        checkBox = createCheckBox(footer, description.checkBoxLabel, description.checkBoxValue,
                                  description.checkBoxToolTip);
        // Nested on purpose of the layout: a second label without a first one creates no box, and
        // both pointers stay null.
        if (!description.secondCheckBoxLabel.empty()) {
            secondCheckBox =
                createCheckBox(footer, description.secondCheckBoxLabel, description.secondCheckBoxValue,
                               description.secondCheckBoxToolTip);
        }
    }
    auto buttons = SizerChain::horizontal(5);
    for (const auto& entry : description.buttons) {
        auto* button = new Button(footer, entry.icon, labelOf(entry), 0, entry.id);
        buttons.add(button, 0, wxEXPAND);
        bindDialogButton(*this, *button, entry);
    }
    // The stretching spacer keeps the check boxes at the left and pushes the buttons to the right
    // edge. Boxes that weren't created are passed as null.
    auto* row = SizerChain::horizontal(gap)
                    .add(checkBox, 0, wxALIGN_CENTER_VERTICAL)
                    .add(secondCheckBox, 0, wxALIGN_CENTER_VERTICAL)
                    .addSpacer(0, 1)
                    .add(buttons)
                    .build();
    footer->SetSizer(SizerChain::vertical(0).add(row, 0, wxEXPAND | wxALL, gap).build());
}

int TaskDialog::ShowModal() {
    // Lives until the modal run is over, as locals are destroyed after the return value has been
    // computed.
    const gtk::UnaskedMessage opening;
    return Dialog::ShowModal();
}

bool TaskDialog::isChecked() const {
    return checkBox && checkBox->GetValue();
}

bool TaskDialog::isSecondChecked() const {
    return secondCheckBox && secondCheckBox->GetValue();
}

} // namespace qwx
