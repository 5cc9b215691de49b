#pragma once

#include <vector>

#include <wx/dataobj.h>

namespace qwx {

/// Knows which formats of data the clipboard holds, so that commands for pasting can be enabled without
/// delay.
class ClipboardFormats {
  public:
    static ClipboardFormats& instance();

    bool contains(const wxDataFormat& format) const;
    bool containsText() const { return contains(wxDF_UNICODETEXT); }

  private:
    ClipboardFormats();

    std::vector<wxDataFormat> formats;
};

/// Throws a quor::Exception when the program that owns the clipboard doesn't answer for some seconds. Call it
/// before reading the clipboard: the toolkit would wait for that program with the window frozen.
void requireClipboardOwnerAnswers();

} // namespace qwx
