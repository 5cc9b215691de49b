#include "widgets/graphics/theme.h"

#include <wx/settings.h>

namespace qwx {

namespace {

ThemeMode chosenMode = ThemeMode::Native;

} // namespace

ThemeMode themeMode() {
    return chosenMode;
}
void setThemeMode(ThemeMode mode) {
    chosenMode = mode;
}

bool isDarkTheme() {
    if (chosenMode != ThemeMode::Native) return chosenMode == ThemeMode::Dark;
    return wxSystemSettings::GetAppearance().IsDark();
}

const quor::Signal<>& systemColoursChanged() {
    static const auto& signal = *new quor::Signal<>; // never destroyed, so that it outlives all colours
    return signal;
}

void announceSystemColours() {
    static bool isEmitting = false;
    if (isEmitting) return;
    struct Running {
        Running() { isEmitting = true; }
        ~Running() { isEmitting = false; }
    } running;
    systemColoursChanged().emit();
}

} // namespace qwx
