#include "setup/tags/tag_definitions_file.h"

#include <algorithm>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/dom.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "platform/writer_lock.h"

using quor::DomElement;
using quor::String;
using quor::translate;

namespace {

String nameAttribute(const DomElement& tag) {
    return tag.attribute("name").value_or("");
}

std::vector<DomElement*> tagsIn(const DomElement& tags) {
    std::vector<DomElement*> found;
    for (const auto& node : tags.children()) {
        DomElement* const element = node->asElement();
        if (element && element->name() == "tag") found.push_back(element);
    }
    return found;
}

quor::StringList namesIn(const DomElement& tags) {
    quor::StringList names;
    for (const DomElement* tag : tagsIn(tags)) names.push_back(nameAttribute(*tag));
    return names;
}

/// Returns true if the tag wasn't defined before.
bool define(DomElement& tags, const String& name) {
    if (std::ranges::count(namesIn(tags), name) > 0) return false;
    tags.appendElement("tag").setAttribute("name", name.toUtf8());
    return true;
}

bool undefine(DomElement& tags, const String& name) {
    auto found = tagsIn(tags);
    std::erase_if(found, [&](const DomElement* tag) { return nameAttribute(*tag) != name; });
    for (DomElement* tag : found) tag->remove();
    return !found.empty();
}

} // namespace

DomElement& TagDefinitionsFile::readTags(quor::Dom& document) const {
    if (!quor::pathExists(path)) return document.root().appendElement("tags");
    try {
        document.readFile(path);
    } catch (const quor::DomXmlException& failure) {
        throw quor::Exception(translate("Failed to load tag definitions file: %0").arg(path).text() + "\n" +
                              failure.message());
    }
    DomElement* const tags = document.root().findElement("tags");
    if (!tags) {
        throw quor::Exception(
            translate("Tag definitions file does not contain a root <tags> element: %0").arg(path));
    }
    return *tags;
}

void TagDefinitionsFile::load() {
    quor::Dom document;
    tagNames = namesIn(readTags(document));
}

void TagDefinitionsFile::change(const String& name, bool isDefined) {
    unsavedChanges[name] = isDefined;
    quor::createDirectories(quor::parentPath(path));
    const platform::WriterLock turn(quor::toSystemPath(path));
    quor::Dom document;
    DomElement& tags = readTags(document);
    bool isChanged = false;
    for (const auto& [changedName, isWanted] : unsavedChanges)
        isChanged |= isWanted ? define(tags, changedName) : undefine(tags, changedName);
    tagNames = namesIn(tags);
    if (isChanged) document.writeFile(path);
    unsavedChanges.clear();
}

String userTagsFilePath() {
    return quor::appendPath(quor::getAppDataFolder(quor::ProgramFolder::UserData, false), "tags.xml");
}

String commonTagsFilePath() {
    return quor::appendPath(quor::getAppDataFolder(quor::ProgramFolder::SharedData, false), "tags.xml");
}
