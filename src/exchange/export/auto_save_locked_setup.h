#pragma once

#include <deque>
#include <memory>
#include <optional>

#include "exchange/auto_save_options.h"
#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"

namespace quor {
class BackgroundTask;
}

/// Exports saved setups as locked setups in the background, and saves them beside the setups. The messages of
/// an export are written to a file with the setup's path and ".log". To be used in the UI thread.
class AutoSaveLockedSetupService final : public quor::GuardedObject {
  public:
    static AutoSaveLockedSetupService& instance();
    AutoSaveLockedSetupService() = default;
    ~AutoSaveLockedSetupService() override;

    /// Emitted with the setup's path when an export has ended, even if it has failed.
    const quor::Signal<const quor::String&> finished;

    // These functions request the export of a setup. They return false if the setup won't be exported.
    bool requestAutoSaveOnSave(const quor::String& setupPath);
    /// To be called when a setup is uploaded.
    bool requestAutoSaveWhenProgramming(const quor::String& setupPath);

    /// Cancels all exports that wait or run.
    void cancelAll();

    static quor::String lockedSetupPath(const quor::String& setupPath, const quor::String& checksum,
                                        AutoSaveLockedSetupNaming naming);

  private:
    class Export;

    bool request(const quor::String& path, AutoSaveLockedSetup occasion);
    void startNext();
    void endExport(Export& done);
    void finishExport(Export& done);
    bool mayWrite(const Export& done, const quor::String& target);
    static void tellSaved(const quor::String& target, bool isMoved);
    /// Returns whether existing files are replaced; nothing if the user has to be asked.
    std::optional<bool> overwrites() const;
    bool askToOverwrite(const quor::String& target);

    std::deque<quor::String> queue;
    std::shared_ptr<Export> running;
    std::optional<bool> overwritesInThisSession;
};
