/*
 * Builds the filter text of a file dialog from its mode and the type of display.
 * `setupFileWildcard` decides which groups of files are listed, `addSetups` picks the descriptions
 * for setups, and `setupPattern` supplies their patterns. A display type of 0 means that no type
 * is given.
 */
#include "exchange/setup_file_wildcard.h"

#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/displaytypes/setup_file_patterns.h"

using quor::String;
using quor::translate;

namespace {

constexpr const char* rawSetups = "*.bin;*.rawsetup";

String joined(const char* first, const char* second) {
    return String(first) + ";" + second;
}

class SetupFileWildcard {
  public:
    // Filters are joined in the order of the calls. A single pattern is also shown in the
    // description, as in "Screen Packages (*.abc)|*.abc"; a list with semicolons is left out
    // there, as it would be long.
    void addFilter(const String& description, const String& pattern) {
        if (!text.empty()) text += "|";
        text += description;
        if (!pattern.Contains(wxS(";"))) text += " (" + pattern + ")";
        text += "|" + pattern;
    }
    void addSetups(BrowseSetupMode mode, uint16_t displayType);

    String text;
};

/// Returns the patterns of the files that a dialog of this mode lists. When saving, these are only files for
/// this type of display.
String setupPattern(BrowseSetupMode mode, uint16_t displayType) {
    const String ofType = displayType ? "*." + setupExtension(displayType) : String();
    switch (mode) {
        case BrowseSetupMode::OpenSetup:
        case BrowseSetupMode::OpenSetupOrScreenPackage:
            return joined(unlockedSetupPatterns, lockedSetupPattern);
        case BrowseSetupMode::OpenSetupOrRaw:
            return joined(unlockedSetupPatterns, lockedSetupPattern) + ";" + rawSetups;
        case BrowseSetupMode::SaveLockedSetup:
            return displayType ? "*." + packageExtension(displayType) : String(lockedSetupPattern);
        case BrowseSetupMode::SaveSetup:
        case BrowseSetupMode::ExportScreenPackage:
            return ofType;
    }
    // Reached only by a value outside the enumeration, as the switch covers each mode.
    return {};
}

// A locked setup is named as such even if the display type is known, so its mode is tested first.
// Without a known type, `OpenSetup` offers three filters: both kinds together, then each alone.
void SetupFileWildcard::addSetups(BrowseSetupMode mode, uint16_t displayType) {
    const DisplayTypeTableEntry* const type = findDisplayTypeById(displayType);
    if (mode == BrowseSetupMode::SaveLockedSetup) {
        addFilter(translate("Locked Setup Files"), setupPattern(mode, displayType));
    } else if (type) {
        addFilter(translate("%0 Setup Files").arg(String(type->name)), setupPattern(mode, displayType));
    } else if (mode != BrowseSetupMode::OpenSetup) {
        addFilter(translate("Setup Files"), setupPattern(mode, displayType));
    } else {
        addFilter(translate("All Setup Files"), setupPattern(mode, displayType));
        addFilter(translate("Unlocked Setup Files"), unlockedSetupPatterns);
        addFilter(translate("Locked Setup Files"), lockedSetupPattern);
    }
}

} // namespace

String setupFileWildcard(BrowseSetupMode mode, uint16_t displayType) {
    SetupFileWildcard wildcard;
    const bool isPackage = mode == BrowseSetupMode::ExportScreenPackage;
    if (isPackage || mode == BrowseSetupMode::OpenSetupOrScreenPackage)
        wildcard.addFilter(translate("Screen Packages"), screenPackagePattern);
    // An exported screen package gets no setup filters, while `OpenSetupOrScreenPackage` lists
    // packages first and setups after them.
    if (!isPackage) wildcard.addSetups(mode, displayType);
    if (!displayType) wildcard.addFilter(translate("All Files"), "*");
    return wildcard.text;
}
