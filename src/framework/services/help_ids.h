#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "framework/base/exception.h"
#include "framework/base/string.h"

namespace quor {

/// What the program tells its user about one control, command, property or window. An empty text is none.
struct HelpIdData {
    std::string key = {}; ///< in UTF-8, such as "UploadSetup/upload"
    String title = {};    ///< the label; that of a command may go on with a tab and its default shortcut
    String tip = {};
    String status = {}; ///< for the status bar
    String help = {};   ///< a longer text, in markup
    int context = -1;   ///< a number in the manual; -1 for none
};

class HelpIdNotFoundException : public Exception {
  public:
    explicit HelpIdNotFoundException(std::string_view key);
};

/// Records by their keys. A record stays at its place, so that references to it show what is merged later.
class HelpIdRegistry {
  public:
    using Records = std::map<std::string, HelpIdData, std::less<>>;

    const Records& records() const { return all; }
    /// Null when there is none.
    const HelpIdData* find(std::string_view key) const;
    /// Throws a HelpIdNotFoundException when there is none.
    const HelpIdData& get(std::string_view key) const;

    /// Adds a record, or what it fills to the one that has its key.
    void merge(const HelpIdData& record);
    /// Merges the records of a document, which is in XML and UTF-8. Throws an Exception when something is
    /// wrong with it; what stood before that is merged then.
    void readXml(std::string_view document);
    /// The same with a file that may be missing. One that can't be read is written to the log, and set aside
    /// under the name "help.xml.damaged", so that the program starts without it.
    void readOptionalFile(const String& path);

  private:
    Records all;
};

/// The records of the program, with the texts of `resources/help/` from the beginning. For the UI thread.
HelpIdRegistry& helpIdRegistry();

/// The program's record of a key. Throws a HelpIdNotFoundException when there is none.
inline const HelpIdData& helpId(std::string_view key) {
    return helpIdRegistry().get(key);
}

} // namespace quor
