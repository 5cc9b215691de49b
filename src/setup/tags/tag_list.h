#pragma once

#include "framework/base/string_list.h"

/// The tags of one item, read from the text in which the item stores them, such as "Race;Rain". Names are
/// told apart exactly, and each stands there once.
class TagList {
  public:
    TagList() = default;
    explicit TagList(const quor::String& text);

    const quor::StringList& names() const { return tags; }
    bool isEmpty() const { return tags.empty(); }
    bool contains(const quor::String& name) const;
    /// The form in which items store them.
    quor::String text() const;

    /// False when the tag was there already.
    bool add(const quor::String& name);
    /// False when there was no such tag.
    bool remove(const quor::String& name);

  private:
    quor::StringList tags;
};

/// Whether a tag may have this name: at most 32 characters, which are letters, digits, blanks or any of
/// "+-._", and not only blanks.
bool isValidTagName(const quor::String& name);

/// What lists say of an item with these tags: "Tags: Race, Rain".
quor::String tagsSummaryText(const quor::String& tagText);
