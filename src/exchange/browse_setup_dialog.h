#pragma once

#include "exchange/setup_file_wildcard.h"

class wxWindow;

/// Lets the user choose the file of a setup, or of a package of screens. When saving, the name is complete
/// before the user is asked whether to replace a file of that name.
class BrowseSetupDialog {
  public:
    /// The path is a folder, or a file that is offered. An empty one is the folder of the last setup. Without
    /// a type of display, files of all types are shown.
    BrowseSetupDialog(wxWindow* parent, const quor::String& title, BrowseSetupMode mode,
                      const quor::String& initialPath = {}, uint16_t displayType = 0);

    /// True when the user has chosen a file.
    bool show();
    /// The chosen file, and its folder.
    const quor::String& selectedPath() const { return path; }
    quor::String currentFolder() const;

  private:
    quor::String completed(const quor::String& chosen) const;
    bool mayReplace() const;

    wxWindow* const parent;
    const quor::String title;
    const BrowseSetupMode mode;
    const uint16_t displayType;
    quor::String path;
};

/// The name with the whole ending, of which it may have a part: "race.jw24" and "race.qvn" become
/// "race.jw24.qvn".
quor::String withWholeEnding(const quor::String& path, const quor::String& ending);
