/*
 * Shows a chain's filters as read-only text beside a button, and keeps the text current by
 * listening to the setup that holds the chain. setChain() moves the listener from the old setup to
 * the new one, hands the chain to an open dialog and renews the text. The dialog is made on the
 * first click and reused while it exists, and its edits leave the picker as chainChanged.
 */
#include "setup/pickers/channel_filter_list_picker.h"

#include "setup/channels/channel_filter.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_filter_list_panel.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/next_row.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/destroy_later.h"

ChannelFilterListPicker::ChannelFilterListPicker(wxWindow* parent, const InputModifierChain& shownChain,
                                                 long style)
    : ButtonEdit(parent, {}, L"\u2026", style), defaultFilterTid(TID_AVERAGE) {
    constexpr int leastTextWidth = 120;
    edit->SetEditable(false);
    edit->SetMinSize({leastTextWidth, edit->GetMinSize().y});
    Fit();
    button->clicked.connect(this, &ChannelFilterListPicker::openDialog);
    // IsShownOnScreen() is also false when just a parent is hidden, which sends this window no
    // show event, so visibility is polled in idle time.
    Bind(wxEVT_IDLE, [this](wxIdleEvent& event) {
        event.Skip();
        if (dialog && !IsShownOnScreen()) dialog->Destroy();
    });
    setChain(shownChain);
}

ChannelFilterListPicker::~ChannelFilterListPicker() {
    listen(false);
    qwx::destroyLater(dialog.get());
}

void ChannelFilterListPicker::setChain(const InputModifierChain& newChain) {
    const bool isSame = newChain.getOwner() == chain.getOwner() && newChain.getNumber() == chain.getNumber();
    // A chain without an owner never takes this shortcut, so setting an empty chain always resets
    // the text and the listener.
    if (isSame && chain.getOwner()) return showSummary();
    button->Enable();
    setText({});
    SetToolTip(quor::String());
    // Unregisters from the setup remembered by the last listen(true), so it must come before the
    // next one replaces that pointer.
    listen(false);
    chain = newChain;
    listen(true);
    if (dialog) dialog->panel->setChain(chain);
    showSummary();
}

void ChannelFilterListPicker::setMultiple() {
    setChain({});
    ButtonEdit::setMultiple();
    // Must follow setChain(), which enables the button.
    button->Disable();
}

void ChannelFilterListPicker::listen(bool on) {
    // Stays unchanged when listening stops, so that listen(false) finds the setup it was
    // registered with, even if the chain has changed.
    if (on) setup = chain.getOwner() ? chain.getSetup().weak_from_this() : std::weak_ptr<Setup>();
    const std::shared_ptr<Setup> open = setup.lock();
    if (!open) return;
    if (on) {
        open->addUpdateListener(this);
    } else {
        open->removeUpdateListener(this);
    }
}

void ChannelFilterListPicker::showSummary() {
    if (dialog) dialog->showInput(chain);
    const ChannelFilter::Summary summary = ChannelFilter::summarize(chain);
    if (text() == summary.text) return;
    setText(summary.text);
    SetToolTip(summary.toolTip);
}

void ChannelFilterListPicker::openDialog() {
    if (!chain.getOwner()) return;
    if (!dialog) {
        dialog = new ChannelFilterListDialog(this, chain);
        dialog->panel->defaultFilterTid = defaultFilterTid;
        dialog->panel->edited.connect(this, [this] { chainChanged.emit(); });
        dialog->cancelled.connect(this, [this] { qwx::endEditSoon(*this); });
    }
    dialog->Show();
    dialog->Raise();
}
