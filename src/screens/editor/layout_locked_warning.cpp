/*
 * Builds a strip that changes the shared layout lock and shows its state. A click on the button
 * only toggles the lock, and the new look follows when `setLocked` is called; the link does both
 * itself. The notice is a sizer within the outer one, so its label and link appear and vanish
 * together.
 */
#include "screens/editor/layout_locked_warning.h"

#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "gauges/layout_lock.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/layout/sizer_chain.h"

LayoutLockedWarning::LayoutLockedWarning(wxWindow* parent)
    : Panel(parent), lockButton(new Panel(this)), image(new qwx::ImageWidget(lockButton)) {
    constexpr int padding = 8;
    setBackgroundSmartColour(qwx::SmartColour("Preferences/ScreenEditor"));
    // The image lies on top of the button and gets the mouse events there, so both need the same
    // handlers, cursor and help.
    for (Panel* const part : std::initializer_list<Panel*>{lockButton, image}) {
        quor::AssignHelpId("LayoutLockedWarning/lockButton", part);
        part->setFocusRule(qwx::FocusRule::Refuses);
        part->SetCursor(wxCURSOR_HAND);
        // The second of two quick presses arrives as a double click. Without that event, it would
        // be lost and the lock would stay toggled.
        for (const auto& type : {wxEVT_LEFT_DOWN, wxEVT_LEFT_DCLICK})
            part->Bind(type, [](wxMouseEvent&) { setLayoutLocked(!isLayoutLocked()); });
    }
    lockButton->SetSizer(qwx::SizerChain::horizontal().add(image, 1, wxEXPAND | wxALL, padding).build());

    auto* const label = new qwx::Label(this, quor::translate("The layout is locked."));
    auto* const link = new qwx::Hyperlink(this, quor::translate("Unlock Layout"));
    link->clicked.connect(this, [this] {
        setLayoutLocked(false);
        setLocked(false);
    });
    notice = qwx::SizerChain::horizontal()
                 .add(label, 0, wxALIGN_CENTRE_VERTICAL | wxLEFT, padding)
                 .add(link, 0, wxALIGN_CENTRE_VERTICAL)
                 .build();
    SetSizer(qwx::SizerChain::horizontal(0).add(lockButton, 0, wxEXPAND).add(notice, 1, wxEXPAND).build());
    // Comes last, since `setLocked` looks for the notice in the strip's sizer.
    setLocked(isLayoutLocked());
}

void LayoutLockedWarning::setLocked(bool isLocked) {
    for (Panel* const part : std::initializer_list<Panel*>{lockButton, image}) {
        if (isLocked)
            part->SetBackgroundColour({230, 196, 12});
        else
            part->setBackgroundSmartColour(qwx::SmartColour("Preferences/ScreenEditor"));
    }
    image->setIcon(isLocked ? FindPngNamed("layout-lock-black") : FindThemedPng("layout-lock"));
    GetSizer()->Show(notice, isLocked);
    // The strip's best size depends on whether the notice is shown, and wxWidgets remembers the
    // old one until it is told otherwise.
    InvalidateBestSize();
    Layout();
    Refresh();
}
