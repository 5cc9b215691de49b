#include "setup/tags/setup_tag_definitions_model.h"

#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/model/setup_item_walker.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "setup/tags/tag_list.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

const SetupItemWalker taggedItems{.vid = VID_TAGS};

} // namespace

SetupTagDefinitionsModel::SetupTagDefinitionsModel(Setup& setup)
    : TidModel(setup.getGroup(TID_TAG)), setup(setup) {}

int SetupTagDefinitionsModel::indexOf(const String& name) const {
    for (int row = 0; row < rowCount(); ++row)
        if (nameAt(row) == name) return row;
    return -1;
}

String SetupTagDefinitionsModel::nameAt(int row) const {
    return getText({row, 0});
}

void SetupTagDefinitionsModel::defineTag(const String& name) {
    if (!isValidTagName(name)) return;
    SetupUndoScope scope(setup, translate("Define Tag: %0").arg(name));
    appendItem()->setString(VID_NAME, name);
    scope.end();
}

void SetupTagDefinitionsModel::deleteTag(const String& name) {
    SetupUndoScope scope(setup, translate("Delete tag \"%0\"").arg(name));
    taggedItems.walk(setup.getRoot(), [&](const RCPtr<SetupItem>& item) {
        TagList tags(item->getString(VID_TAGS));
        if (tags.remove(name)) item->setString(VID_TAGS, tags.text());
    });
    for (int row = indexOf(name); row >= 0; row = indexOf(name)) eraseRow(row);
    scope.end();
}

quor::StringList SetupTagDefinitionsModel::findUsers(const String& name) const {
    quor::StringList users;
    taggedItems.walk(setup.getRoot(), [&](const RCPtr<SetupItem>& item) {
        if (TagList(item->getString(VID_TAGS)).contains(name)) users.push_back(item->displayName());
    });
    return users;
}

quor::Variant SetupTagDefinitionsModel::getValue(const quor::ModelIndex&, quor::ValueRole role) const {
    return role == quor::ValueRole::Icon ? qwx::toVariant(FindThemedPng("label")) : quor::Variant();
}

String SetupTagDefinitionsModel::getHeaderText(int, const quor::ModelIndex&) const {
    return translate("Tag");
}
