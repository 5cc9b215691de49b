/*
 * Keeps editable copies of the commands' shortcuts and moves them between the commands and XML
 * files. `ActionGroupModel` copies the current accelerators when it is built; loading, resetting
 * and editing then change only these copies, until `apply` hands them to the commands. The
 * scheme's name takes the same path: the constructor copies it in, and `apply` writes it back. The
 * model reads and writes the outer structure of a file, and each `ActionGroup` handles the entries
 * inside its own element.
 */
#include "app/shortcuts/action_groups.h"

#include <algorithm>

#include "app/shortcuts/main_frame_actions.h"
#include "framework/base/translate.h"
#include "framework/serial/archive/archive_scope.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "framework/serial/xml/archive_xml.h"
#include "framework/services/files.h"
#include "widgets/actions/action.h"
#include "widgets/graphics/variant_graphics.h"

using quor::String;
using quor::translate;

// The `==` of wxAcceleratorEntry would also compare the command id and the menu item, which don't
// matter for the keys that are pressed.
bool isSameShortcut(const wxAcceleratorEntry& left, const wxAcceleratorEntry& right) {
    return left.GetFlags() == right.GetFlags() && left.GetKeyCode() == right.GetKeyCode();
}

String shortcutText(const wxAcceleratorEntry& shortcut) {
    return shortcut.GetKeyCode() ? String(shortcut.ToString()) : String();
}

bool ActionInfo::isDefault() const {
    return isSameShortcut(accelerator, action->defaultAccelerator());
}

void ActionInfo::reset() {
    accelerator = action->defaultAccelerator();
}

ActionFieldTraits::ActionFieldTraits() {
    columns.resize(2);
    columns[0].text = translate("Action");
    columns[0].textGetter = [](const ActionInfo& info) {
        return String(wxStripMenuCodes(info.action->label()));
    };
    columns[0].showsIcon = true;
    columns[0].roleGetters[quor::ValueRole::Icon] = [](const ActionInfo& info) {
        return qwx::toVariant(info.action->icon());
    };
    columns[1].text = translate("Shortcut");
    columns[1].textGetter = [](const ActionInfo& info) { return shortcutText(info.accelerator); };
}

ActionGroupFieldTraits::ActionGroupFieldTraits() {
    columns.resize(1);
    columns[0].text = translate("Category");
    columns[0].textGetter = [](const quor::RCPtr<ActionGroup>& group) { return group->name; };
}

// ---- A group in a file

void ActionGroup::serialize(quor::Archive& archive) {
    if (archive.isLoading())
        load(archive);
    else
        store(archive);
    actions.notifyChanged();
}

void ActionGroup::load(quor::Archive& archive) {
    // `store` leaves out shortcuts that equal the default, so a command without an entry must go
    // back to its default here. Otherwise it would keep the shortcut it had before loading.
    std::ranges::for_each(actions.rows(), &ActionInfo::reset);
    for (quor::ArchiveSection element("action", archive); element.next();) {
        String name, shortcut;
        archive.serializeAttribute("name", name);
        archive.serializeAttribute("accel", shortcut);
        const auto info = std::ranges::find(actions.rows(), name,
                                            [](const ActionInfo& each) { return each.action->name(); });
        // Entries for commands that this group doesn't have are skipped, and the rest of the file
        // is still read.
        if (info == actions.rows().end()) continue;
        wxAcceleratorEntry read;
        // `FromString` parses what follows a tab, as in a menu label, so "Ctrl+S" is passed as
        // "\tCtrl+S". Text that can't be parsed, such as the empty text that `store` writes for a
        // removed shortcut, leaves the command without one.
        info->accelerator = read.FromString("\t" + shortcut) ? read : wxAcceleratorEntry();
    }
}

void ActionGroup::store(quor::Archive& archive) const {
    quor::ArchiveSection element("action", archive);
    for (const ActionInfo& info : actions.rows()) {
        // A removed shortcut still counts as a difference: if the default is Ctrl+S and the user
        // clears it, an entry with an empty `accel` is written, so that `load` doesn't bring
        // Ctrl+S back.
        if (info.isDefault()) continue;
        element.next();
        String name = info.action->name();
        // The key names aren't translated, so that the file can be read in any language.
        String shortcut = info.accelerator.GetKeyCode() ? String(info.accelerator.ToRawString()) : String();
        archive.serializeAttribute("name", name);
        archive.serializeAttribute("accel", shortcut);
    }
}

// ---- All groups

namespace {

struct GroupDescription {
    const char* name;
    std::vector<const char*> keys;
};

// The keys must match those under which MainFrameActions registers its commands. Each command
// should be listed once: with two rows for one command, `apply` would set both shortcuts in turn
// and the last would win.
const std::vector<GroupDescription>& groupDescriptions() {
    static const std::vector<GroupDescription> groups = {
        {"File",
         {"fileNew", "fileOpen", "fileSave", "fileSaveAs", "fileSaveNewVersion", "uploadToDisplay",
          "downloadFromDisplay", "closeSetup", "exit"}},
        {"Edit",
         {"undo", "redo", "undoHistory", "editCut", "editCopy", "editPaste", "editDelete", "selectAll",
          "selectNone", "group", "ungroup", "raise", "lower", "raiseToTop", "lowerToBottom", "selectPrevious",
          "selectNext"}},
        {"View", {"resetWorkspaceLayout", "toggleFullscreen", "setupCheck", "pagePrevious", "pageNext"}},
        {"Screen",
         {"screenClear", "screenMove", "screenDuplicate", "screenImport", "screenExport", "screenSelect",
          "screenEnable"}},
        {"Tools", {"programClock", "uploadFirmware", "importModel", "removeModel", "programModelProcessor"}},
        {"Configure", {"unitPreferences", "preferences", "keyboardShortcuts"}},
        {"Context Menu", {"context/configureView", "context/renameView", "context/screenShot"}},
    };
    return groups;
}

} // namespace

ActionGroupModel::ActionGroupModel(MainFrameActions& actions)
    : schemeName(actions.schemeName), commands(actions) {
    for (const GroupDescription& description : groupDescriptions()) {
        const quor::RCPtr<ActionGroup> group = new ActionGroup(description.name);
        // Keys without a registered action are left out, so each `ActionInfo::action` is non-null,
        // and the other methods use it unchecked. A group is added even if none of its keys is
        // found.
        for (const char* key : description.keys)
            if (qwx::Action* action = actions.find(key))
                group->actions.append({action, action->accelerator()});
        append(group);
    }
}

// Searches in the order of the groups and their rows. Empty accelerators compare equal, so looking
// for one finds the first command without a shortcut. The pointers lead into the model's own rows.
std::pair<ActionInfo*, ActionGroup*> ActionGroupModel::findByAccelerator(
    const wxAcceleratorEntry& accelerator) {
    for (const quor::RCPtr<ActionGroup>& group : rows())
        for (ActionInfo& info : group->actions.rows())
            if (isSameShortcut(info.accelerator, accelerator)) return {&info, group.get()};
    return {};
}

bool ActionGroupModel::isDefault() const {
    return std::ranges::all_of(rows(), [](const quor::RCPtr<ActionGroup>& group) {
        return std::ranges::all_of(group->actions.rows(), &ActionInfo::isDefault);
    });
}

void ActionGroupModel::resetToDefaults() {
    for (const quor::RCPtr<ActionGroup>& group : rows())
        std::ranges::for_each(group->actions.rows(), &ActionInfo::reset);
    schemeName.clear();
}

void ActionGroupModel::apply() {
    for (const quor::RCPtr<ActionGroup>& group : rows())
        for (const ActionInfo& info : group->actions.rows())
            info.action->setAccelerator(info.accelerator.GetFlags(), info.accelerator.GetKeyCode());
    commands.schemeName = schemeName;
}

// If reading throws midway, some groups may already hold new shortcuts. The commands are still
// untouched then, because only `apply` changes them.
bool ActionGroupModel::load(const String& path) {
    if (!quor::pathExists(path)) return false;
    quor::ArchiveXml archive(path, quor::ArchiveMode::Load);
    const quor::ArchiveScope root("actions", archive);
    if (!root) return true;
    archive.serializeAttribute("name", schemeName);
    for (quor::ArchiveSection element("group", archive); element.next();) {
        String name;
        archive.serializeAttribute("name", name);
        const auto group = std::ranges::find(rows(), name, [](const auto& each) { return each->name; });
        if (group != rows().end()) (*group)->serialize(archive);
    }
    return true;
}

void ActionGroupModel::save(const String& path, const String& name) {
    quor::ArchiveXml archive(quor::ArchiveMode::Store);
    archive.setPretty(true);
    {
        // The inner block closes the elements before `writeTo` outputs the document.
        const quor::ArchiveScope root("actions", archive);
        String scheme = name.empty() ? schemeName : name;
        archive.serializeAttribute("name", scheme);
        quor::ArchiveSection element("group", archive);
        // Groups are written even if all their shortcuts are defaults, because `load` resets only
        // the groups that the file names.
        for (const quor::RCPtr<ActionGroup>& group : rows()) {
            element.next();
            String groupName = group->name;
            archive.serializeAttribute("name", groupName);
            group->serialize(archive);
        }
    }
    quor::ReplacingFileStream file(path);
    archive.writeTo(file);
    file.commit();
}
