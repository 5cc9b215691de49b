/*
 * Starts and ends the program. The start has a fixed order: the theme, the settings, the help
 * texts, the tool tips and the channels are ready before the main window is made. The exit saves
 * the settings.
 */
#include "app/shell/app.h"

#include <wx/bmpbndl.h>
#include <wx/frame.h>
#include <wx/iconbndl.h>

#include "app/settings/theme_setting.h"
#include "app/settings/user_settings.h"
#include "framework/base/log.h"
#include "framework/base/product.h"
#include "framework/base/resources.h"
#include "framework/services/help_ids.h"
#include "framework/services/known_folders.h"
#include "framework/services/paths.h"
#include "setup/channels/unified_channel_model.h"
#include "widgets/core/tool_tip.h"

namespace {

wxIconBundle programIcons() {
    // `value()` throws if there is no such resource.
    const auto drawing = quor::loadResource("icons/IDI_MAIN.svg").value();
    const auto* bytes = reinterpret_cast<const wxByte*>(drawing.data());
    wxIconBundle icons;
    // Each size is drawn from the vector image, so the small icons aren't scaled-down large ones.
    for (const int size : {16, 32, 48, 64}) {
        const wxSize pixels(size, size);
        icons.AddIcon(wxBitmapBundle::FromSVG(bytes, drawing.size(), pixels).GetIcon(pixels));
    }
    return icons;
}

} // namespace

bool App::OnInit() {
    // If this returns false, wxWidgets ends the program without calling `OnExit`, so no settings
    // are saved that were never loaded.
    if (!qwx::App::OnInit()) return false;
    useTheme(readDarkThemeSetting() ? qwx::ThemeMode::Dark : qwx::ThemeMode::Light);
    quor::setAppSettings(&UserSettings::instance());
    UserSettings::instance().loadAll();
    quor::helpIdRegistry().readOptionalFile(quor::appendPath(quor::applicationFolder(), "help.xml"));
    qwx::ToolTipService::instance().start();
    plugInChannels();
    auto* window = new wxFrame(nullptr, wxID_ANY, wxString::FromUTF8(quor::product::title), wxDefaultPosition,
                               wxSize(1200, 800));
    window->SetIcons(programIcons());
    return window->Show();
}

int App::OnExit() {
    try {
        UserSettings::instance().saveAll();
    } catch (const std::exception& error) {
        // The exception must stop here, or the base class's `OnExit` would be skipped.
        quor::logging::Log::writeError("The settings can't be saved: ", error.what());
    }
    return qwx::App::OnExit();
}
