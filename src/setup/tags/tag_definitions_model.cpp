/*
 * Merges three sources of tag names, the setup, the user's file and the file for all users, into
 * one list of rows sorted by name. Both files are read in the constructor. A later change goes to
 * the setup first and then to the user's file, after which the rows are rebuilt from all three
 * sources. The `changed` signal of the setup's tags rebuilds them too.
 */
#include "setup/tags/tag_definitions_model.h"

#include <algorithm>
#include <map>

#include "framework/base/exception.h"
#include "framework/base/message_delegate_server.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/tags/tag_list.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

using quor::String;
using quor::translate;

namespace {

/// Shows the message later, as the caller may be filling a form.
void showLater(const String& message) {
    // The lambda keeps its own copy of the text, as the exception it came from is gone by the time
    // the message is shown.
    quor::MessageDelegateServer::instance().post([message] { showErrorMessageBox(message); });
}

void loadOrTell(TagDefinitionsFile& file) {
    try {
        file.load();
    } catch (const quor::Exception& failure) {
        showLater(failure.message());
    }
}

} // namespace

TagDefinitionTraits::TagDefinitionTraits() {
    Column& column = columns.emplace_back();
    column.text = translate("Tag");
    column.textGetter = &TagDefinition::name;
    column.showsIcon = true;
    column.roleGetters[quor::ValueRole::Icon] = [](const TagDefinition&) {
        return qwx::toVariant(FindThemedPng("label"));
    };
}

TagDefinitionsModel::TagDefinitionsModel(Setup& setup)
    : setupTags(setup), commonFile(commonTagsFilePath()), userFile(userTagsFilePath()) {
    loadOrTell(commonFile);
    loadOrTell(userFile);
    updateList();
    setupTags.changed.connect(this, &TagDefinitionsModel::updateList);
}

const TagDefinition* TagDefinitionsModel::find(const String& name) const {
    // The binary search needs rows in the plain order of String, which the map in `updateList`
    // provides.
    const auto found = std::ranges::lower_bound(rows(), name, {}, &TagDefinition::name);
    return found != rows().end() && found->name == name ? &*found : nullptr;
}

bool TagDefinitionsModel::isRemovable(const String& name) const {
    const TagDefinition* const definition = find(name);
    return definition && definition->sources != 0;
}

String TagDefinitionsModel::nameAt(int row) const {
    return isValid({row, 0}) ? rows()[row].name : String();
}

void TagDefinitionsModel::defineTag(const String& name) {
    if (!isValidTagName(name)) throw quor::Exception(translate("Invalid tag name \"%0\"").arg(name));
    setupTags.defineTag(name);
    // If this throws, the tag is already defined in the setup. TagsEditor relies on that when it
    // adds the tag in spite of the failure.
    userFile.addTag(name);
    updateList();
}

void TagDefinitionsModel::removeTag(const String& name) {
    if (!isRemovable(name)) return;
    // Looked up before the setup is changed, as its signal can run `updateList`, which replaces
    // the rows that `find` points into.
    const bool isInFile = find(name)->sources & TagDefinition::InUserFile;
    setupTags.deleteTag(name);
    if (isInFile) userFile.removeTag(name);
    updateList();
}

void TagDefinitionsModel::updateList() {
    std::map<String, int> sources;
    // Creates an entry with no flags, so a name found only in this file ends with 0 and isn't
    // removable. A name in both the user's file and the setup gets 1 | 2 = 3.
    for (const String& name : commonFile.names()) sources[name];
    for (const String& name : userFile.names()) sources[name] |= TagDefinition::InUserFile;
    for (int row = 0; row < setupTags.rowCount(); ++row)
        sources[setupTags.nameAt(row)] |= TagDefinition::InSetup;

    std::deque<TagDefinition> definitions;
    for (const auto& [name, flags] : sources) definitions.push_back({name, flags});
    assign(std::move(definitions));
}

TagDefinitionsModel& getTagDefinitionsModel(Setup& setup) {
    // The model is created on first use and then shared, so the picker, the dialog and the editor
    // work on the same rows.
    if (const auto existing = setup.findPart<TagDefinitionsModel>()) return *existing;
    return setup.attach(std::make_shared<TagDefinitionsModel>(setup));
}
