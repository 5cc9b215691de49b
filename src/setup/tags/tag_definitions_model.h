#pragma once

#include "framework/models/random_access_model.h"
#include "setup/tags/setup_tag_definitions_model.h"
#include "setup/tags/tag_definitions_file.h"

/// A tag that can be chosen, and who defines it. One without a source stands only in the file for all users.
struct TagDefinition {
    enum Source { InUserFile = 1, InSetup = 2 };

    quor::String name;
    int sources = 0;
};

class TagDefinitionTraits : public quor::FieldTraitsColumns<TagDefinition> {
  public:
    TagDefinitionTraits();
};

/// All tags that can be chosen in a setup, in the order of their names: those that it defines itself, those
/// of the user and those for all users.
class TagDefinitionsModel final : public quor::DequeModel<TagDefinition, TagDefinitionTraits> {
  public:
    /// A file that can't be read has no tags; the user is told of it a little later.
    explicit TagDefinitionsModel(Setup& setup);

    bool contains(const quor::String& name) const { return find(name) != nullptr; }
    /// Whether the setup or the user defines the tag.
    bool isRemovable(const quor::String& name) const;
    /// Empty for a row that doesn't exist.
    quor::String nameAt(int row) const;
    /// The names of the items that have the tag.
    quor::StringList findUsers(const quor::String& name) const { return setupTags.findUsers(name); }

    // Each change is made in the setup, where it can be undone, and in the user's file, where it stays. When
    // the file can't be written, a quor::Exception tells so after the setup was changed.

    /// Throws a quor::Exception for an invalid name, and changes nothing then.
    void defineTag(const quor::String& name);
    /// Also removes the tag from all items. Does nothing for a tag that can't be removed.
    void removeTag(const quor::String& name);

  private:
    using Model::find;

    const TagDefinition* find(const quor::String& name) const;
    void updateList();

    SetupTagDefinitionsModel setupTags;
    TagDefinitionsFile commonFile;
    TagDefinitionsFile userFile;
};

/// The tags that can be chosen in a setup. They are made when somebody asks for them first, and live as long
/// as the setup.
TagDefinitionsModel& getTagDefinitionsModel(Setup& setup);
