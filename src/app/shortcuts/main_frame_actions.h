#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "widgets/actions/action.h"

/// A command, with its texts and its shortcut in `resources/help/actions.xml`.
struct MainCommand {
    std::string_view key; ///< its id in that file, without "actions/"
    const char* icon = nullptr;
    /// Returns false if there was nothing to do.
    std::function<bool()> run;
    /// Empty if the command is always enabled.
    std::function<bool()> isEnabled = {};
};

// The conditions under which most commands are enabled.
bool isSetupOpen();
bool isSetupEditable();

/// The main window's commands by `MainCommand::key`, for its menus, tool bar and shortcuts.
class MainFrameActions {
  public:
    /// Shortcuts work in this window. If a command throws, the reason is shown in a dialog over it.
    explicit MainFrameActions(wxWindow& window) : window(window) {}

    /// The scheme of shortcuts in use; empty for the user's own shortcuts and for the defaults.
    quor::String schemeName;

    void add(MainCommand command);
    /// Adds a command that always has something to do while it is enabled.
    void add(std::string_view key, const char* icon, std::function<void()> run,
             std::function<bool()> isEnabled = {});
    /// Adds a command that turns a setting on and off.
    void addSwitch(std::string_view key, std::function<bool()> isOn, std::function<void(bool on)> set,
                   const char* icon = nullptr);
    /// Returns null if the program doesn't have the command.
    qwx::Action* find(std::string_view key) const;
    /// Enables the commands that can do something, and ticks the switches that are on.
    void update();

  private:
    struct Entry {
        MainCommand command;
        std::unique_ptr<qwx::Action> action;
        std::function<bool()> isOn = {}; ///< set only for switches
    };

    static void update(Entry& entry);

    wxWindow& window;
    std::map<std::string, Entry, std::less<>> entries;
};
