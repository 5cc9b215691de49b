/*
 * Registers the main window's commands under string keys and keeps their actions up to date. The
 * `add` overloads and `addSwitch` all end in one entry per key, which owns the action; `update`
 * then asks the stored callbacks for the enabled and checked states.
 */
#include "app/shortcuts/main_frame_actions.h"

#include "setup/panels/current_setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/run_guarded.h"

bool isSetupOpen() {
    return bool(CurrentSetup::instance().get());
}

bool isSetupEditable() {
    return CurrentSetup::instance().isEditable();
}

void MainFrameActions::add(MainCommand command) {
    auto action = std::make_unique<qwx::Action>();
    action->configure(&window, {}, {}, command.icon ? FindThemedPng(command.icon) : qwx::Icon());
    quor::AssignHelpId("actions/" + std::string(command.key), *action);
    action->triggered.connect([&window = window, run = command.run](bool, qwx::ActionEventArgs& args) {
        runGuarded(&window, [&] { args.handled = run(); });
    });
    // Copied before `command` is moved into the entry. `refresh` looks the entry up by this key
    // each time it runs.
    const std::string key(command.key);
    action->refresh = [this, key] { update(entries.at(key)); };
    // Adding a key again replaces its entry and destroys the former action, so pointers from
    // `find` become invalid.
    entries.insert_or_assign(key, Entry{std::move(command), std::move(action)});
}

void MainFrameActions::add(std::string_view key, const char* icon, std::function<void()> run,
                           std::function<bool()> isEnabled) {
    const auto handle = [run = std::move(run)] {
        run();
        return true;
    };
    add({key, icon, handle, std::move(isEnabled)});
}

void MainFrameActions::addSwitch(std::string_view key, std::function<bool()> isOn,
                                 std::function<void(bool)> set, const char* icon) {
    // The action's check mark holds the wanted state: if it is checked while `isOn()` returns
    // false, `set(true)` is called; if both agree, nothing happens. `isOn` is copied here because
    // it is needed again below.
    add(key, icon, [this, name = std::string(key), isOn, set = std::move(set)] {
        const bool wanted = find(name)->isChecked();
        if (wanted != isOn()) set(wanted);
    });
    Entry& entry = entries.find(key)->second;
    entry.action->setCheckable(true);
    entry.action->setChecked(isOn());
    entry.isOn = std::move(isOn);
}

qwx::Action* MainFrameActions::find(std::string_view key) const {
    const auto entry = entries.find(key);
    return entry != entries.end() ? entry->second.action.get() : nullptr;
}

void MainFrameActions::update() {
    for (auto& [key, entry] : entries) update(entry);
}

// Without an `isEnabled` callback, the enabled state is left alone; `isOn` is set only for
// switches.
void MainFrameActions::update(Entry& entry) {
    if (entry.command.isEnabled) entry.action->setEnabled(entry.command.isEnabled());
    if (entry.isOn) entry.action->setChecked(entry.isOn());
}
