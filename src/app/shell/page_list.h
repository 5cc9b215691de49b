#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "widgets/grid/command_list.h"

/// The list from which the user chooses a page. Pages are numbered in the order in which they were added,
/// including hidden ones.
class PageList final : public qwx::CommandList {
  public:
    explicit PageList(wxWindow* parent);
    ~PageList() override;

    /// Emitted when the user has selected another page.
    const quor::Signal<size_t> chosen;

    /// Adds a page. `title` is translated here.
    void addPage(const char* title, const char* icon);
    /// Shows only offered pages. The selected page stays selected if it is offered.
    void offer(const std::function<bool(size_t page)>& isOffered);
    void setWarning(size_t page, bool isShown);

    std::optional<size_t> selectedPage() const;
    /// Selects a page without emitting `chosen`. For a hidden page, nothing is selected.
    void selectPage(std::optional<size_t> page);

    /// The height of a row when there is enough room for all.
    int rowHeight() const { return cellRenderer().preferredHeight(*this); }
    /// The width of the widest title, hidden pages included.
    int widestTitle() const;

  protected:
    void drawOverlay(wxDC& dc) override;

  private:
    struct Rows;

    void fitRows();

    const std::unique_ptr<Rows> pages;
    bool isSelecting = false;
};
