#pragma once

#include "framework/base/rc_object.h"
#include "framework/models/random_access_model.h"
#include "setup/tags/tag_filter.h"

/// One criterion by which screens can be filtered.
struct TagFilterItem : quor::RCObject {
    enum class Kind { Untagged, Favourites, Tag };

    TagFilterItem(quor::String name, Kind kind) : name(std::move(name)), kind(kind) {}

    const quor::String name;
    const Kind kind;
    bool isChecked = false;
    int count = 0; ///< of the screens that meet it
};

/// One column: a check box, an icon, the name, and the count in grey.
class TagFilterItemTraits : public quor::FieldTraitsColumns<quor::RCPtr<TagFilterItem>> {
  public:
    TagFilterItemTraits();
};

/// What a list of screens can be filtered by: "Untagged", "Favourites", and then all tags in alphabetical
/// order. Tags stay once they are known, also when no screen has them any more.
class TagFilterModel : public quor::DequeModel<quor::RCPtr<TagFilterItem>, TagFilterItemTraits> {
  public:
    TagFilterModel();

    /// Counts a tag once more, and adds one that is new.
    quor::RCPtr<TagFilterItem> addTag(const quor::String& name);
    /// Null when there is no such tag.
    quor::RCPtr<TagFilterItem> findTag(const quor::String& name) const;

    void resetCounts();
    /// Counts a screen with these tags, in the form of `TagList`. Whoever has counted all announces the
    /// change.
    void countItem(const quor::String& tagText, bool isFavourite);
    /// Adds the tags of another model, and takes over all its counts.
    void assignTagsFrom(const TagFilterModel& source);

    // The filter that the user makes of it by ticking rows.

    void applyFilter(const TagFilter& filter);
    TagFilter readFilter() const;

    bool isEnabled() const { return enabled; }
    void setEnabled(bool isOn);
    TagFilterMode getMode() const { return mode; }
    void setMode(TagFilterMode newMode);

    void setAllChecked(bool areChecked);
    /// 0 when no row is checked, 1 when all are, else 2.
    int allCheckedState() const;

  private:
    struct Place {
        int row; ///< where the tag stands, or else belongs
        quor::RCPtr<TagFilterItem> item;
    };
    Place findPlace(const quor::String& name) const;
    quor::RCPtr<TagFilterItem> ensureTag(const quor::String& name);

    const quor::RCPtr<TagFilterItem> untagged;
    const quor::RCPtr<TagFilterItem> favourites;
    TagFilterMode mode = TagFilterMode::Any;
    bool enabled = false;
};
