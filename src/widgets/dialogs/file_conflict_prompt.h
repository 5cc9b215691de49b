#pragma once

#include "widgets/graphics/icon.h"

class wxWindow;

namespace qwx::msgbox {

/// What is asked when a file can't be written without a decision, because there is one of its name.
struct FileConflictPrompt {
    /// For the file that already exists. Finds a free name for a copy.
    explicit FileConflictPrompt(const quor::String& destination);

    quor::String destinationPath;
    quor::String copyPath; ///< where the new file goes when both are kept
    quor::String caption;
    quor::String mainInstruction;
    quor::String content;
    bool allowSkip = true;
    Icon icon;
    Icon keepBothIcon;
    Icon replaceIcon;
    Icon skipIcon;
};

struct FileConflictAnswer {
    int choice; ///< `wxID_REPLACE`, `wxID_COPY` for both, `wxID_IGNORE` to skip the file, or `wxID_CANCEL`
    bool appliesToAll;
};

/// With several files, the user may give one answer for all conflicts to come.
enum class ConflictScope { OneFile, SeveralFiles };

FileConflictAnswer showFileConflictPrompt(const FileConflictPrompt& prompt, wxWindow* parent,
                                          ConflictScope scope = ConflictScope::OneFile);

} // namespace qwx::msgbox
