#pragma once

#include "app/settings/recent_files.h"
#include "framework/models/settings.h"

/// All settings of the user: values with keys, the preferences, and the recent files.
class UserSettings final : public quor::Settings {
  public:
    UserSettings();
    /// The settings of the running program, made when they are first needed.
    static UserSettings& instance();

    RecentFiles recentFiles;

    /// Loads all settings. Damaged files are set aside, and the present values stay.
    void loadAll();
    /// The reason why the settings file couldn't be read; empty if there was no problem.
    const quor::String& loadProblem() const { return problem; }
    /// Saves all settings. Throws like `save`.
    void saveAll();

    using Settings::load;
    /// Loads the settings, and sends a `SettingsChangedEvent` to all windows.
    void load(const quor::String& path) override;
    void changeFile(const quor::String& path) override;

  protected:
    void serialize(quor::Archive& archive) override;
    void takeOverStored(quor::Archive& stored) override;
    void store(quor::Archive& archive) override;
    void noteSaved() override;

  private:
    /// Preferences that `qwx::ToolTipService` holds.
    struct ToolTipTimes {
        double dwell;
        double show;
    };
    static ToolTipTimes toolTipTimes();

    const ToolTipTimes defaultToolTipTimes = toolTipTimes();
    ToolTipTimes storedToolTipTimes = defaultToolTipTimes;
    ToolTipTimes lastToolTipTimes = defaultToolTipTimes;
    quor::String problem;
};
