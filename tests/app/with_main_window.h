/*
 * Gives each test that derives from it a shown, active main frame and removes it afterwards. The
 * constructor redirects the folders before it fetches the settings and builds the frame. The
 * destructor lets go of the setup, then the frame, and the settings last. Test must supply
 * runUntil.
 */
#pragma once

#include <wx/weakref.h>

#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "app/settings/user_settings.h"
#include "framework/base/paths.h"
#include "framework/services/known_folders.h"
#include "setup/panels/current_setup.h"
#include "support/temporary_folder.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/windows/app.h"

/// Opens the main window as the program does. The user's folders are temporary.
template <class Test>
class WithMainWindow : public Test {
  protected:
    WithMainWindow() {
        using quor::ProgramFolder;
        for (const auto kind : {ProgramFolder::UserData, ProgramFolder::State, ProgramFolder::Documents})
            quor::overrideKnownFolder(kind, userFolder());
        quor::setAppSettings(&UserSettings::instance());
        plugIntoSetups();
        qwx::App::useTheme(qwx::ThemeMode::Dark);
        qwx::registerThemeColours();
        window = new AppMainFrame;
        window->Show();
        EXPECT_TRUE(this->runUntil([&] { return window->IsActive(); }));
    }
    ~WithMainWindow() override {
        current.set(nullptr);
        window->Close(true);
        // wxWidgets deletes a closed frame later, from the event loop, so the loop runs until the
        // weak reference turns null.
        EXPECT_TRUE(this->runUntil([&] { return !window; }));
        quor::setAppSettings(nullptr);
    }

    static quor::String userFolder() {
        static const TemporaryFolder home;
        return quor::fromSystemPath(home.path);
    }

    wxWeakRef<AppMainFrame> window;
    CurrentSetup& current = CurrentSetup::instance();
};
