#pragma once

#include "app/settings/recent_files.h"
#include "framework/models/settings.h"

/// All that the program remembers for its user: values under keys, the preferences, and the recent files. The
/// program's start hands it to `quor::setAppSettings`.
class UserSettings final : public quor::Settings {
  public:
    UserSettings();
    /// That of the running program, made on first use.
    static UserSettings& instance();

    RecentFiles recentFiles;

    /// Files that are damaged are set aside, and the program goes on with what it has.
    void loadAll();
    /// Why the settings file could not be read last time; empty when it could, or was missing.
    const quor::String& loadProblem() const { return problem; }
    /// Throws as `save` does.
    void saveAll();

    using Settings::load;
    /// Tells all windows.
    void load(const quor::String& path) override;
    void changeFile(const quor::String& path) override;

  protected:
    void serialize(quor::Archive& archive) override;
    void takeOverStored(quor::Archive& stored) override;
    void store(quor::Archive& archive) override;
    void noteSaved() override;

  private:
    /// Preferences that stand under no key. They are those of `qwx::ToolTipService`.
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
