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

/// Without a shortcut, flags and key code are 0. Nothing else of an entry counts.
bool isSameShortcut(const wxAcceleratorEntry& left, const wxAcceleratorEntry& right);
/// As users read it; empty without one.
quor::String shortcutText(const wxAcceleratorEntry& shortcut);

/// A command with the shortcut that it is to have.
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

/// Commands that users find together. Its name is also the key in files, and so it isn't translated.
class ActionGroup : public quor::RCObject {
  public:
    explicit ActionGroup(quor::String name) : name(std::move(name)) {}

    const quor::String name;
    quor::DequeModel<ActionInfo, ActionFieldTraits> actions;

    /// Moves what isn't by default in the archive's current element. Loading begins with the defaults.
    void serialize(quor::Archive& archive);

  private:
    void load(quor::Archive& archive);
    void store(quor::Archive& archive) const;
};

class ActionGroupFieldTraits : public quor::FieldTraitsColumns<quor::RCPtr<ActionGroup>> {
  public:
    ActionGroupFieldTraits();
};

/// The shortcuts of all commands that can have others, to be changed without the commands noticing. The
/// actions must outlive it.
class ActionGroupModel : public quor::DequeModel<quor::RCPtr<ActionGroup>, ActionGroupFieldTraits> {
  public:
    explicit ActionGroupModel(MainFrameActions& actions);
    MainFrameActions& actions() const { return commands; }

    /// The scheme from which the shortcuts come; empty for the user's own and for the defaults.
    quor::String schemeName;

    /// The first command with this shortcut, and its group; null for both when there is none.
    std::pair<ActionInfo*, ActionGroup*> findByAccelerator(const wxAcceleratorEntry& accelerator);
    bool isDefault() const;
    void resetToDefaults();
    /// Gives the commands their shortcuts.
    void apply();

    /// Groups that the file lacks keep their shortcuts. False when there is no file; throws what the archive
    /// throws.
    bool load(const quor::String& path);
    /// Throws when the file can't be written, which stays whole then.
    void save(const quor::String& path, const quor::String& name);

  private:
    MainFrameActions& commands;
};
