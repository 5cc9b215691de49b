#pragma once

namespace quor {

/// How far opening, saving and device tasks may go, and whether they may ask the user. The numbers are those
/// that automation clients know.
enum class FileHandlingFlags : unsigned {
    None = 0,
    AllowFileOverwrite = 1,
    /// Overwrites without a question.
    SilentFileOverwrite = 2,
    /// What a save prompt is taken to answer when it isn't shown.
    DiscardModifiedFiles = 4,
    /// Prompts and file dialogs may be shown.
    PromptSaveModified = 8,
    /// Files that are opened and saved join the recent ones.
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

/// Those that hold now, on the UI thread: `Interactive` outside of all scopes.
FileHandlingFlags activeFileHandlingFlags();

/// Other flags for the length of one call.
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
