#pragma once

#include "widgets/frames/frame.h"

namespace qwx {

class HtmlView;

/// Shows a page that the user can print, copy and save.
class HtmlPrintFrame final : public Frame {
  public:
    HtmlPrintFrame(wxWindow* parent, const quor::String& title);
    ~HtmlPrintFrame() override;

    /// Sets the shown page, and another one for printing, copying and saving. If `printable` is empty, the
    /// shown page is used for all.
    void setHtml(const quor::String& shown, const quor::String& printable = {});

  private:
    wxSizer* createButtons();
    void setUpPage();
    void preview();
    void print();
    void showMenu(bool onPage);
    void copySelection();
    void copyHtml() const;
    void saveHtml();

    HtmlView* const view;
    quor::String printable;
};

} // namespace qwx
