#pragma once

#include <wx/accel.h>

#include "framework/base/rc_object.h"
#include "framework/models/random_access_model.h"

class MainFrameActions;

namespace quor {
class Archive;
}
namespace qwx {
class Action;
}

/// Compares flags and key codes alone.
bool isSameShortcut(const wxAcceleratorEntry& left, const wxAcceleratorEntry& right);
/// Returns the shortcut as users read it; empty if there is none.
quor::String shortcutText(const wxAcceleratorEntry& shortcut);

/// A command with the shortcut that it will get from `ActionGroupModel::apply`.
struct ActionInfo {
    qwx::Action* action;
    wxAcceleratorEntry accelerator;

    bool isDefault() const;
    void reset();
};

class ActionFieldTraits : public quor::FieldTraitsColumns<ActionInfo> {
  public:
    ActionFieldTraits();
};

/// Commands that the dialog for shortcuts lists together. The group's name is also its key in files, so it
/// isn't translated.
class ActionGroup : public quor::RCObject {
  public:
    explicit ActionGroup(quor::String name) : name(std::move(name)) {}

    const quor::String name;
    quor::DequeModel<ActionInfo, ActionFieldTraits> actions;

    /// Reads or writes the shortcuts that differ from the defaults. Reading resets the other ones.
    void serialize(quor::Archive& archive);

  private:
    void load(quor::Archive& archive);
    void store(quor::Archive& archive) const;
};

class ActionGroupFieldTraits : public quor::FieldTraitsColumns<quor::RCPtr<ActionGroup>> {
  public:
    ActionGroupFieldTraits();
};

/// The shortcuts of all commands whose shortcuts the user can change. Commands don't change before `apply`.
/// The actions must outlive the model.
class ActionGroupModel : public quor::DequeModel<quor::RCPtr<ActionGroup>, ActionGroupFieldTraits> {
  public:
    explicit ActionGroupModel(MainFrameActions& actions);
    MainFrameActions& actions() const { return commands; }

    /// The scheme of the shortcuts; empty for the user's own shortcuts and for the defaults.
    quor::String schemeName;

    /// Returns the first command with this shortcut, and its group. Both are null if there is none.
    std::pair<ActionInfo*, ActionGroup*> findByAccelerator(const wxAcceleratorEntry& accelerator);
    bool isDefault() const;
    void resetToDefaults();
    /// Gives the commands these shortcuts.
    void apply();

    /// Loads the shortcuts. Returns false if there is no file, and throws if it can't be read.
    bool load(const quor::String& path);
    /// Saves the shortcuts. If that fails, throws, and the old file stays complete.
    void save(const quor::String& path, const quor::String& name);

  private:
    MainFrameActions& commands;
};
