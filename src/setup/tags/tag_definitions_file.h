#pragma once

#include <map>

#include "framework/base/string_list.h"

namespace quor {
class Dom;
class DomElement;
} // namespace quor

/// One "tags.xml": names of tags that are offered in every setup. Several programs may change it at the same
/// time; whatever else stands in it is kept.
class TagDefinitionsFile {
  public:
    explicit TagDefinitionsFile(quor::String path) : path(std::move(path)) {}

    /// As they were when the file was read or changed last, in its order.
    const quor::StringList& names() const { return tagNames; }

    // These throw a quor::Exception when the file can't be read or written, or holds something else. It stays
    // as it was then, and the change is made together with the next one.

    /// A missing file has no names.
    void load();
    void addTag(const quor::String& name) { change(name, true); }
    void removeTag(const quor::String& name) { change(name, false); }

  private:
    void change(const quor::String& name, bool isDefined);
    quor::DomElement& readTags(quor::Dom& document) const;

    const quor::String path;
    quor::StringList tagNames;
    std::map<quor::String, bool> unsavedChanges; // whether the tag is to be there
};

/// The user's own file.
quor::String userTagsFilePath();
/// The file for all users of the machine, which the program only reads.
quor::String commonTagsFilePath();
