#pragma once

#include "widgets/buttons/button.h"

namespace qwx {

/// A large button for a choice that has to be explained. It shows an icon and a title, and a description
/// below them.
class TaskButton : public ButtonBase {
  public:
    struct Texts {
        quor::String title;
        quor::String description; ///< may have several lines
        quor::String note;
    };

    TaskButton(wxWindow* parent, wxWindowID id, const Icon& icon, Texts texts);

  protected:
    wxSize DoGetBestClientSize() const override;
    void paint(wxDC& dc) override;

  private:
    struct Paragraph;

    std::vector<Paragraph> paragraphs() const;
    void paintFrame(wxDC& dc) const;

    const Icon icon;
    const Texts texts;
};

} // namespace qwx
