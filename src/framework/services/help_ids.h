#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "framework/base/exception.h"
#include "framework/base/string.h"

namespace quor {

/// The texts that explain one control, command, property or window to the user. Each may be empty.
struct HelpIdData {
    std::string key = {}; ///< in UTF-8, such as "UploadSetup/upload"
    String title = {};    ///< the label; a command's default shortcut may follow after a tab
    String tip = {};
    String status = {}; ///< for the status bar
    String help = {};   ///< a longer text, in markup
    int context = -1;   ///< a number in the manual; -1 for none
};

class HelpIdNotFoundException : public Exception {
  public:
    explicit HelpIdNotFoundException(std::string_view key);
};

/// Help texts by their keys. References to records stay valid.
class HelpIdRegistry {
  public:
    using Records = std::map<std::string, HelpIdData, std::less<>>;

    const Records& records() const { return all; }
    /// Returns null if there is none.
    const HelpIdData* find(std::string_view key) const;
    /// Throws a HelpIdNotFoundException if there is none.
    const HelpIdData& get(std::string_view key) const;

    /// Adds a record, or updates the record with the same key. Empty texts change nothing.
    void merge(const HelpIdData& record);
    /// Merges the records of an XML document in UTF-8. Throws an Exception if the document is invalid.
    void readXml(std::string_view document);
    /// Like `readXml`, for a file that may be missing. A damaged file is renamed, so that the program can
    /// start without it.
    void readOptionalFile(const String& path);

  private:
    Records all;
};

/// Returns the program's records. Use them on the UI thread only.
HelpIdRegistry& helpIdRegistry();

/// Returns the program's record for a key. Throws a HelpIdNotFoundException if there is none.
inline const HelpIdData& helpId(std::string_view key) {
    return helpIdRegistry().get(key);
}

} // namespace quor
