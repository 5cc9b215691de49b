/*
 * Keeps a list of rows in step with the text in which an item stores its tags, separated by
 * semicolons. Edits change the rows first and then write the joined text inside an undo scope,
 * while changes made elsewhere arrive as node events and are read back. Both directions share
 * `storedText`, the text last read or written, to tell real changes from echoes.
 */
#include "setup/tags/tags_model.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "framework/serial/archive/archive_containers.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_node_event.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "setup/tags/tag_list.h"

using quor::String;
using quor::translate;

TagsModel::TagsModel(quor::RCPtr<SetupItem> taggedItem) : item(std::move(taggedItem)) {
    // The parameter has been moved from, so the body has to use the member.
    item->addListener(this);
    reload();
}

TagsModel::~TagsModel() {
    item->removeListener(this);
}

bool TagsModel::hasTag(const String& name) const {
    return std::ranges::find(rows(), name) != rows().end();
}

void TagsModel::addTag(const String& name) {
    SetupUndoScope scope(*item, translate("Add tag \"%0\" to %1").arg(name).arg(item->displayName()));
    appendTag(name);
    store();
    scope.end();
}

void TagsModel::addTags(const quor::StringList& names) {
    if (names.size() == 1) return addTag(names.front());
    SetupUndoScope scope(*item, translate("Add multiple tags to %1").arg(item->displayName()));
    for (const String& name : names) appendTag(name);
    store();
    scope.end();
}

void TagsModel::removeTag(const String& name) {
    SetupUndoScope scope(*item, translate("Remove tag \"%0\" from %1").arg(name).arg(item->displayName()));
    eraseRow(int(std::ranges::find(rows(), name) - rows().begin()));
    store();
    scope.end();
}

void TagsModel::serialize(quor::Archive& archive) {
    quor::StringList names = rows();
    archive.serialize(names);
    if (!archive.isLoading()) return;
    // Loaded names are joined and parsed again, so they obey the same rules as text read from the
    // item.
    assign(TagList(quor::join(names, ";")).names());
    store();
}

void TagsModel::onNodeEvent(const SetupNodeEvent& event) {
    if (event.has(SetupNodeEvent::ValueChanged) && event.getItem() == item) reload();
}

void TagsModel::reload() {
    String text = item->getString(VID_TAGS);
    if (text == storedText) return;
    storedText = std::move(text);
    assign(TagList(storedText).names());
}

bool TagsModel::appendTag(const String& name) {
    if (hasTag(name)) return false;
    append(name);
    return true;
}

void TagsModel::store() {
    String text = quor::join(rows(), ";");
    if (text == storedText) return;
    // Must be set before the item is written: the event that follows then finds equal text in
    // reload() and leaves the rows alone.
    storedText = std::move(text);
    item->setString(VID_TAGS, storedText);
}
