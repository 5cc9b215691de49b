#pragma once

#include "widgets/windows/panel.h"

namespace qwx {

class Button;
class TextEdit;

/// A text box with a button beside it, such as for choosing a file.
class ButtonEdit : public Panel {
  public:
    /// `style` is that of the text box.
    explicit ButtonEdit(wxWindow* parent, const quor::String& text = {},
                        const quor::String& buttonLabel = "...", long style = 0);

    TextEdit* const edit;
    Button* const button;

    quor::String text() const;
    virtual void setText(const quor::String& text);
    /// Shows "{Multiple}" in grey until there is a text. Call it if the selected objects have different
    /// texts.
    void setMultiple();
    /// Sets a text that is shown in grey while the box is empty.
    void setHint(const quor::String& hint);

    bool SetFont(const wxFont& font) override;

  protected:
    void DoSetToolTip(wxToolTip* tip) override;
};

} // namespace qwx
