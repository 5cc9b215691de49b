#pragma once

#include "widgets/frames/dialog.h"

class wxStyledTextCtrl;

namespace qwx {

/// Shows the source of a definition with its colours, to read only. It lives until the user closes it.
class ParserScriptDialog final : public Dialog {
  public:
    /// Brings the window of that file to the front; there is one for each. A file that can't be read is shown
    /// as an empty text.
    static ParserScriptDialog& open(const quor::String& path);

    /// Both count from 0, columns in bytes. A negative one changes nothing.
    void goToLine(int line);
    void goToColumn(int column);

  private:
    explicit ParserScriptDialog(const quor::String& path);
    static ParserScriptDialog* find(const quor::String& path);

    const quor::String path;
    wxStyledTextCtrl* const text;
};

} // namespace qwx
