#pragma once

#include "widgets/graphics/icon.h"

class wxWindow;

namespace qwx::msgbox {

/// The texts and icons of the question what to do with a file whose name is taken.
struct FileConflictPrompt {
    /// `destination` is the existing file.
    explicit FileConflictPrompt(const quor::String& destination);

    quor::String destinationPath;
    quor::String copyPath; ///< the new file's path if both are kept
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
    int choice; ///< `wxID_REPLACE`, `wxID_COPY` (keeps both), `wxID_IGNORE` (skips the file) or `wxID_CANCEL`
    bool appliesToAll;
};

/// With several files, the user can apply one answer to all further conflicts.
enum class ConflictScope { OneFile, SeveralFiles };

FileConflictAnswer showFileConflictPrompt(const FileConflictPrompt& prompt, wxWindow* parent,
                                          ConflictScope scope = ConflictScope::OneFile);

} // namespace qwx::msgbox
