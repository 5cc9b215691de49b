#pragma once

#include "framework/base/string_list.h"

/// The tags of an item, read from the text in which the item stores them, such as "Race;Rain". Case matters
/// in names. Each name is listed once.
class TagList {
  public:
    TagList() = default;
    explicit TagList(const quor::String& text);

    const quor::StringList& names() const { return tags; }
    bool isEmpty() const { return tags.empty(); }
    bool contains(const quor::String& name) const;
    /// Returns the text in which items store the tags.
    quor::String text() const;

    /// False if the tag was already in the list.
    bool add(const quor::String& name);
    /// False if there was no such tag.
    bool remove(const quor::String& name);

  private:
    quor::StringList tags;
};

/// True if a tag can have this name: at most 32 characters, which are letters, digits, blanks or any of
/// "+-._". It must not consist of blanks only.
bool isValidTagName(const quor::String& name);

/// Returns a text with the tags of an item: "Tags: Race, Rain".
quor::String tagsSummaryText(const quor::String& tagText);
