#pragma once

#include <map>

#include "framework/base/string_list.h"

namespace quor {
class Dom;
class DomElement;
} // namespace quor

/// A file "tags.xml" with the names of tags that are offered in every setup. Several programs may change it
/// at the same time. Unknown contents are kept.
class TagDefinitionsFile {
  public:
    explicit TagDefinitionsFile(quor::String path) : path(std::move(path)) {}

    /// Returns the names as of the last `load` or change, in the order of the file.
    const quor::StringList& names() const { return tagNames; }

    // These functions throw a quor::Exception if the file can't be read or written. A failed change is
    // repeated with the next change.

    /// Reads the names. There are none if the file is missing.
    void load();
    void addTag(const quor::String& name) { change(name, true); }
    void removeTag(const quor::String& name) { change(name, false); }

  private:
    void change(const quor::String& name, bool isDefined);
    quor::DomElement& readTags(quor::Dom& document) const;

    const quor::String path;
    quor::StringList tagNames;
    std::map<quor::String, bool> unsavedChanges; // true to add the tag, false to remove it
};

/// Returns the path of the user's own file.
quor::String userTagsFilePath();
/// Returns the path of the file for all users of the computer. The program only reads it.
quor::String commonTagsFilePath();
