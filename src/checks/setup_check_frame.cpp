/*
 * Shows the messages of a setup's checks, and lets the main window show the node of a location
 * that the user chooses. The state of the view's grid is loaded on construction and saved on
 * destruction.
 */
#include "checks/setup_check_frame.h"

#include <wx/sizer.h>

#include "checks/setup_check_view.h"
#include "setup/model/setup.h"
#include "setup/panels/main_window.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/layout/sizer_chain.h"

SetupCheckFrame::SetupCheckFrame(wxWindow* parent)
    : AppPanel(parent, "SetupCheckFrame"),
      view(quor::withHelpId("SetupCheckFrame/view", new SetupCheckView(this))) {
    SetMinSize(FromDIP(wxSize(180, 80)));
    view->locationChosen.connect(this, [](const SetupLocation& location) {
        if (MainWindow* const window = MainWindow::instance()) window->showNode(location.node);
    });
    auto* const sizer = new wxBoxSizer(wxVERTICAL);
    sizer->Add(view, 1, wxEXPAND | wxALL, qwx::defaultBorder());
    SetSizer(sizer);
    settings.append(view->gridStateSetting("SetupCheckFrame/view"));
    settings.loadFromApp();
}

SetupCheckFrame::~SetupCheckFrame() {
    settings.saveToApp();
}

void SetupCheckFrame::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // This plain pointer doesn't keep the setup alive. Without a setup, the view gets null.
    view->setModel(newSetup ? &newSetup->getSetupCheck() : nullptr);
    AppPanel::setSetup(newSetup);
}
