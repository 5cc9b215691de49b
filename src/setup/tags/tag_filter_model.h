#pragma once

#include "framework/base/rc_object.h"
#include "framework/models/random_access_model.h"
#include "setup/tags/tag_filter.h"

/// A criterion for filtering screens.
struct TagFilterItem : quor::RCObject {
    enum class Kind { Untagged, Favourites, Tag };

    TagFilterItem(quor::String name, Kind kind) : name(std::move(name)), kind(kind) {}

    const quor::String name;
    const Kind kind;
    bool isChecked = false;
    int count = 0; ///< the number of screens that meet it
};

/// A single column with a check box, an icon, the name, and the count in grey.
class TagFilterItemTraits : public quor::FieldTraitsColumns<quor::RCPtr<TagFilterItem>> {
  public:
    TagFilterItemTraits();
};

/// The criteria for filtering a list of screens: "Untagged", "Favourites", and all tags in alphabetical
/// order. A tag stays in the list even if no screen has it any more.
class TagFilterModel : public quor::DequeModel<quor::RCPtr<TagFilterItem>, TagFilterItemTraits> {
  public:
    TagFilterModel();

    /// Increases the count of a tag, and adds the tag if it is new.
    quor::RCPtr<TagFilterItem> addTag(const quor::String& name);
    /// Returns null if there is no such tag.
    quor::RCPtr<TagFilterItem> findTag(const quor::String& name) const;

    void resetCounts();
    /// Counts a screen with these tags. After the last screen, the caller must notify the views.
    void countItem(const quor::String& tagText, bool isFavourite);
    /// Adds the tags of another model, and copies all its counts.
    void assignTagsFrom(const TagFilterModel& source);

    // The filter that the user sets by ticking rows

    void applyFilter(const TagFilter& filter);
    TagFilter readFilter() const;

    bool isEnabled() const { return enabled; }
    void setEnabled(bool isOn);
    TagFilterMode getMode() const { return mode; }
    void setMode(TagFilterMode newMode);

    void setAllChecked(bool areChecked);
    /// Returns 0 if no row is checked, 1 if all are, and 2 otherwise.
    int allCheckedState() const;

  private:
    struct Place {
        int row; ///< the tag's row, or the row where it would be inserted
        quor::RCPtr<TagFilterItem> item;
    };
    Place findPlace(const quor::String& name) const;
    quor::RCPtr<TagFilterItem> ensureTag(const quor::String& name);

    const quor::RCPtr<TagFilterItem> untagged;
    const quor::RCPtr<TagFilterItem> favourites;
    TagFilterMode mode = TagFilterMode::Any;
    bool enabled = false;
};
