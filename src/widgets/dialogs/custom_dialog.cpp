#include "widgets/dialogs/custom_dialog.h"

#include <algorithm>

#include <wx/artprov.h>
#include <wx/stockitem.h>

#include "framework/base/product.h"
#include "framework/base/string_list.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/heading_style.h"
#include "widgets/windows/modal_dialogs.h"

namespace qwx {

CustomDialog::CustomDialog(wxWindow* parent, const quor::String& caption, const quor::String& message)
    : Dialog(parent, caption, wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER | wxTAB_TRAVERSAL),
      contentSizer(new wxBoxSizer(wxVERTICAL)),
      bottomPanel(new Panel(this, wxTAB_TRAVERSAL | wxBORDER_NONE)),
      leftButtons(new wxBoxSizer(wxHORIZONTAL)),
      centreButtons(new wxBoxSizer(wxHORIZONTAL)),
      rightButtons(new wxBoxSizer(wxHORIZONTAL)) {
    const int groupFlags = wxEXPAND | wxTOP | wxBOTTOM;
    constexpr int groupBorder = 12;
    bottomPanel->SetSizer(SizerChain::horizontal(0)
                              .addSpacer(10)
                              .add(leftButtons, 0, groupFlags, groupBorder)
                              .addSpacer(0, 1)
                              .add(centreButtons, 0, groupFlags, groupBorder)
                              .addSpacer(0, 1)
                              .add(rightButtons, 0, groupFlags, groupBorder)
                              .build());
    SetSizer(SizerChain::vertical(0)
                 .add(contentSizer, 1, wxEXPAND | wxALL, 5)
                 .add(bottomPanel, 0, wxEXPAND)
                 .build());
    if (!message.empty()) addMessage(message);
}

bool CustomDialog::isLongMessage(const quor::String& message) {
    constexpr size_t mostLines = 30, usualLineLength = 60;
    size_t lines = 0;
    for (const quor::String& line : quor::split(message, "\n")) lines += 1 + line.length() / usualLineLength;
    return lines > mostLines;
}

void CustomDialog::addMessage(const quor::String& message) {
    const auto addLabel = [this](const wxString& text) {
        return new Label(this, wxControl::EscapeMnemonics(text));
    };
    constexpr int wrapWidth = 400;
    const size_t lineEnd = message.find('\n');
    if (isLongMessage(message)) {
        constexpr size_t longestHeading = 200;
        const bool hasHeading = lineEnd < longestHeading;
        auto column = SizerChain::vertical();
        if (hasHeading) {
            auto* const heading = addLabel(message.Left(lineEnd));
            heading->Wrap(wrapWidth);
            column.add(heading);
        }
        auto* const text = new RichTextEdit(this, hasHeading ? message.Mid(lineEnd + 1).Trim(false) : message,
                                            wxRE_MULTILINE | wxRE_READONLY | wxBORDER_NONE);
        text->SetMinSize({wrapWidth, 300});
        currentRow()->Add(column.add(text, 1, wxEXPAND).build(), 1, wxEXPAND | wxALL, 5);
        return;
    }
    const bool hasHeading = lineEnd != wxString::npos && message.find(L"\n\n") == lineEnd;
    if (!hasHeading) {
        auto* body = addLabel(message);
        body->Wrap(wrapWidth);
        addWindow(body, 1, wxALL | wxALIGN_CENTER_VERTICAL, 5);
        return;
    }
    auto* heading = addLabel(message.Left(lineEnd));
    heading->SetFont(mainInstructionFont(*this));
    heading->SetForegroundColour(mainInstructionColour());
    heading->Wrap(wrapWidth);
    auto* body = addLabel(message.Mid(lineEnd + 2));
    body->Wrap(wrapWidth);
    currentRow()->Add(SizerChain::vertical().add(heading).add(body, 0, wxEXPAND).build(), 1, wxALL, 5);
}

wxBoxSizer* CustomDialog::addRow(int proportion, int flags) {
    activeRow = new wxBoxSizer(wxHORIZONTAL);
    contentSizer->Add(activeRow, proportion, flags);
    return activeRow;
}

wxBoxSizer* CustomDialog::currentRow() {
    return activeRow ? activeRow : addRow();
}

void CustomDialog::addWindow(wxWindow* window, int proportion, int flags, int border) {
    currentRow()->Add(window, proportion, flags, border);
}

void CustomDialog::addStretch() {
    currentRow()->AddStretchSpacer();
}

void CustomDialog::setIcon(const Icon& icon) {
    auto* image = new ImageWidget(this, icon);
    image->SetBackgroundColour(GetBackgroundColour());
    currentRow()->Insert(0, image, 0, wxALL, 5);
}

wxBoxSizer* CustomDialog::groupFor(int alignment) const {
    const int direction = alignment & 0xF00; // all bits of `wxAlignment`
    if (messageBoxStyle || direction == wxALIGN_RIGHT) return rightButtons;
    return direction == wxALIGN_LEFT ? leftButtons : centreButtons;
}

Button* CustomDialog::addButton(const DialogButton& description) {
    quor::String label = description.label;
    if (label.empty() && wxIsStockID(description.id)) label = wxGetStockLabel(description.id);
    auto* button = new Button(bottomPanel, description.icon, label, 0, description.id);
    if (messageBoxStyle) button->SetMinSize({std::max(button->GetBestSize().x, 86), wxDefaultCoord});
    groupFor(description.alignment)->Add(button, 0, wxRIGHT, messageBoxStyle ? 10 : 5);
    bindDialogButton(*this, *button, description);
    return button;
}

void CustomDialog::addButtons(const std::vector<DialogButton>& descriptions) {
    for (const auto& description : descriptions) addButton(description);
}

void CustomDialog::setMessageBoxStyle() {
    messageBoxStyle = true;
    SetBackgroundColour(systemColour(wxSYS_COLOUR_WINDOW));
    GetSizer()->GetItem(contentSizer)->SetBorder(20);
}

int CustomDialog::ShowModal() {
    if (fitOnShow) GetSizer()->SetSizeHints(this);
    CentreOnParent();
    return Dialog::ShowModal();
}

void CustomDialog::accept() {
    if (IsModal()) endModalDialog(*this, wxID_OK);
}

void CustomDialog::cancel() {
    if (IsModal()) endModalDialog(*this, wxID_CANCEL);
}

Icon CustomDialog::artIcon(int kind) {
    const quor::String art = kind == wxICON_ERROR         ? wxART_ERROR
                             : kind == wxICON_QUESTION    ? wxART_QUESTION
                             : kind == wxICON_INFORMATION ? wxART_INFORMATION
                                                          : wxART_WARNING;
    return wxArtProvider::GetBitmap(art, quor::String(wxART_MESSAGE_BOX));
}

std::optional<quor::String> CustomDialog::editText(const quor::String& message, const quor::String& text,
                                                   const Icon& icon,
                                                   const std::vector<DialogButton>& buttons) {
    CustomDialog dialog(nullptr, quor::product::title, message);
    dialog.setIcon(icon);
    dialog.addRow();
    auto* edit = new TextEdit(&dialog, text);
    edit->enterPressed.connect(&dialog, &CustomDialog::accept);
    dialog.addWindow(edit, 1, wxEXPAND | wxALL, 5);
    dialog.addButtons(buttons);
    edit->SetFocus();
    edit->SelectAll();
    if (dialog.ShowModal() != wxID_OK) return std::nullopt;
    return edit->text();
}

} // namespace qwx
