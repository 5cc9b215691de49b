#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "widgets/grid/command_list.h"

/// The list from which the user chooses a page. Pages count from 0 in the order in which they were added,
/// whichever of them are hidden. Where there is little room, the rows stand closer before the last ones are
/// out of sight, which an arrow tells then.
class PageList final : public qwx::CommandList {
  public:
    explicit PageList(wxWindow* parent);
    ~PageList() override;

    /// The user has selected another page.
    const quor::Signal<size_t> chosen;

    /// The title is translated here.
    void addPage(const char* title, const char* icon);
    /// Hides all other pages. The selected one stays so, if it is among them.
    void offer(const std::function<bool(size_t page)>& isOffered);
    void setWarning(size_t page, bool isShown);

    std::optional<size_t> selectedPage() const;
    /// Emits nothing. A hidden page leaves none selected.
    void selectPage(std::optional<size_t> page);

    /// With all the room that the rows want.
    int rowHeight() const { return cellRenderer().preferredHeight(*this); }
    /// Of all pages, also the hidden ones.
    int widestTitle() const;

  protected:
    void drawOverlay(wxDC& dc) override;

  private:
    struct Rows;

    void fitRows();

    const std::unique_ptr<Rows> pages;
    bool isSelecting = false;
};
