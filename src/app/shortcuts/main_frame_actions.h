#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "widgets/actions/action.h"

/// A command of the main window. Its texts and its shortcut stand in `resources/help/actions.xml`.
struct MainCommand {
    std::string_view key; ///< without "actions/"
    const char* icon = nullptr;
    /// False when there was nothing to do.
    std::function<bool()> run;
    /// Missing for a command that always does something.
    std::function<bool()> isEnabled = {};
};

// When most commands are enabled.
bool isSetupOpen();
bool isSetupEditable();

/// The commands of the main window by their keys, for its menus, its tool bar and the keyboard.
class MainFrameActions {
  public:
    /// Shortcuts work in the window. A command that throws shows the reason over it.
    explicit MainFrameActions(wxWindow& window) : window(window) {}

    /// The set of shortcuts in use; empty for the user's own and for the defaults.
    quor::String schemeName;

    void add(MainCommand command);
    /// The same for one that always has something to do while it is enabled.
    void add(std::string_view key, const char* icon, std::function<void()> run,
             std::function<bool()> isEnabled = {});
    /// The same for one that turns a setting on and off. Its check mark also follows what others set.
    void addSwitch(std::string_view key, std::function<bool()> isOn, std::function<void(bool on)> set,
                   const char* icon = nullptr);
    /// Null for a command that the program doesn't have.
    qwx::Action* find(std::string_view key) const;
    /// Enables the commands that can do something now, and checks the switches that are on.
    void update();

  private:
    struct Entry {
        MainCommand command;
        std::unique_ptr<qwx::Action> action;
        std::function<bool()> isOn = {}; ///< of a switch
    };

    static void update(Entry& entry);

    wxWindow& window;
    std::map<std::string, Entry, std::less<>> entries;
};
