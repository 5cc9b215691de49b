#pragma once

#include "setup/tags/tag_filter_model.h"
#include "widgets/inputs/button_edit.h"

class TagsFilterPopup;

/// Shows the filter of a list of screens in a line. Its button opens a pop-up in which the filter is changed;
/// every click there works at once.
class TagsFilterSelector : public qwx::ButtonEdit {
  public:
    explicit TagsFilterSelector(wxWindow* parent);

    const quor::Signal<> changed;

    const TagFilter& getFilter() const { return filter; }
    void setFilter(const TagFilter& newFilter);
    /// Takes over the tags and counts of a model in which all screens were counted. The filter stays.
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
