#pragma once

#include "framework/models/random_access_model.h"
#include "setup/tags/setup_tag_definitions_model.h"
#include "setup/tags/tag_definitions_file.h"

/// A tag that can be chosen, and where it is defined. If `sources` is 0, only the file for all users has it.
struct TagDefinition {
    enum Source { InUserFile = 1, InSetup = 2 };

    quor::String name;
    int sources = 0;
};

class TagDefinitionTraits : public quor::FieldTraitsColumns<TagDefinition> {
  public:
    TagDefinitionTraits();
};

/// All tags that can be chosen in a setup, sorted by name: those defined in the setup, those of the user, and
/// those for all users.
class TagDefinitionsModel final : public quor::DequeModel<TagDefinition, TagDefinitionTraits> {
  public:
    /// Reads the two files of tags. If a file can't be read, shows an error message later.
    explicit TagDefinitionsModel(Setup& setup);

    bool contains(const quor::String& name) const { return find(name) != nullptr; }
    /// True if the tag is defined in the setup or by the user.
    bool isRemovable(const quor::String& name) const;
    /// Returns an empty name if there is no such row.
    quor::String nameAt(int row) const;
    /// Returns the names of the items that have the tag.
    quor::StringList findUsers(const quor::String& name) const { return setupTags.findUsers(name); }

    // Each change is made in the setup and in the user's file, but undo changes only the setup. If the file
    // can't be written, a quor::Exception is thrown.

    /// Throws a quor::Exception for an invalid name.
    void defineTag(const quor::String& name);
    /// Removes the definition, and removes the tag from all items. Does nothing if the tag can't be removed.
    void removeTag(const quor::String& name);

  private:
    using Model::find;

    const TagDefinition* find(const quor::String& name) const;
    void updateList();

    SetupTagDefinitionsModel setupTags;
    TagDefinitionsFile commonFile;
    TagDefinitionsFile userFile;
};

/// Returns the tags that can be chosen in a setup. The model lives as long as the setup.
TagDefinitionsModel& getTagDefinitionsModel(Setup& setup);
