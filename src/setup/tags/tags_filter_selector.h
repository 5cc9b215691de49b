#pragma once

#include "setup/tags/tag_filter_model.h"
#include "widgets/inputs/button_edit.h"

class TagsFilterPopup;

/// Shows the filter of a list of screens in one line. Its button opens a pop-up to change the filter. Each
/// click there takes effect at once.
class TagsFilterSelector : public qwx::ButtonEdit {
  public:
    explicit TagsFilterSelector(wxWindow* parent);

    const quor::Signal<> changed;

    const TagFilter& getFilter() const { return filter; }
    void setFilter(const TagFilter& newFilter);
    /// Copies the tags and counts of a model. The filter stays the same.
    void setAvailableTags(const TagFilterModel& available);

  private:
    void onModelChanged();
    void updateText();
    void showPopup();

    TagFilterModel criteria;
    TagFilter filter;
    quor::GuardedPtr<TagsFilterPopup> popup;
    bool updating = false;
};
