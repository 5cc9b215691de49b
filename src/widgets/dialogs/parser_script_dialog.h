#pragma once

#include "widgets/frames/dialog.h"

class wxStyledTextCtrl;

namespace qwx {

/// Shows the coloured text of a parsed file, which can't be changed.
class ParserScriptDialog final : public Dialog {
  public:
    /// Shows the dialog for a file, and brings it to the front. Each file has its own dialog.
    static ParserScriptDialog& open(const quor::String& path);

    /// Lines and columns begin with 0, and columns count bytes. A negative number changes nothing.
    void goToLine(int line);
    void goToColumn(int column);

  private:
    explicit ParserScriptDialog(const quor::String& path);
    static ParserScriptDialog* find(const quor::String& path);

    const quor::String path;
    wxStyledTextCtrl* const text;
};

} // namespace qwx
