#pragma once

namespace quor {

/// Tells what opening, saving and device tasks may do, and whether they may ask the user.
enum class FileHandlingFlags : unsigned {
    None = 0,
    AllowFileOverwrite = 1,
    /// Overwrites files without asking.
    SilentFileOverwrite = 2,
    /// Discards unsaved changes if no prompt may be shown.
    DiscardModifiedFiles = 4,
    /// Prompts and file dialogs may be shown.
    PromptSaveModified = 8,
    /// Adds files that are opened or saved to the recent ones.
    UpdateRecentFiles = 16,

    Interactive = AllowFileOverwrite | PromptSaveModified | UpdateRecentFiles,
    Automated = SilentFileOverwrite | DiscardModifiedFiles,
};

constexpr FileHandlingFlags operator|(FileHandlingFlags left, FileHandlingFlags right) {
    return FileHandlingFlags(unsigned(left) | unsigned(right));
}
constexpr bool has(FileHandlingFlags flags, FileHandlingFlags wanted) {
    return (unsigned(flags) & unsigned(wanted)) != 0;
}

/// Returns the flags of the current FileHandlingScope, or else `Interactive`. Use this on the UI thread only.
FileHandlingFlags activeFileHandlingFlags();

/// Sets other flags as long as this object exists.
class FileHandlingScope {
  public:
    explicit FileHandlingScope(FileHandlingFlags flags);
    FileHandlingScope(const FileHandlingScope&) = delete;
    FileHandlingScope& operator=(const FileHandlingScope&) = delete;
    ~FileHandlingScope();

  private:
    const FileHandlingFlags previous;
};

} // namespace quor
