#pragma once

#include <vector>

#include <wx/dataobj.h>

#include "framework/base/signal.h"

namespace qwx {

/// Which kinds of data the clipboard holds. Its owner is asked once, when it puts something there, and nobody
/// waits for the answer: commands for pasting look here to know whether they are enabled.
class ClipboardFormats {
  public:
    static ClipboardFormats& instance();

    const quor::Signal<> changed;

    bool contains(const wxDataFormat& format) const;
    bool containsText() const { return contains(wxDF_UNICODETEXT); }

  private:
    ClipboardFormats();
    void setFormats(std::vector<wxDataFormat> newFormats);

    std::vector<wxDataFormat> formats;
};

/// Throws a quor::Exception when the program that owns the clipboard stays silent for some seconds. Call it
/// before reading: the toolkit would wait for that program with the window frozen.
void requireClipboardOwnerAnswers();

} // namespace qwx
