#pragma once

#include "framework/base/string_list.h"

/// The tags of an item, read from a text such as "Race;Rain". Case matters in names.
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

/// True if a tag can have this name: up to 32 letters, digits, blanks and "+-._", but not only blanks.
bool isValidTagName(const quor::String& name);

/// Returns a text with the tags of an item: "Tags: Race, Rain".
quor::String tagsSummaryText(const quor::String& tagText);
