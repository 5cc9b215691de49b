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

/// Builds locked setups of saved setups in the background, one after the other, and puts each beside its
/// setup, as the preferences ask. What the export tells goes into the setup's path with ".log" behind it;
/// errors and the outcome are also notifications. Belongs to the UI thread.
class AutoSaveLockedSetupService final : public quor::GuardedObject {
  public:
    static AutoSaveLockedSetupService& instance();
    AutoSaveLockedSetupService() = default;
    ~AutoSaveLockedSetupService() override;

    /// A setup has been dealt with, whatever came of it.
    const quor::Signal<const quor::String&> finished;

    // Each answers whether the preferences ask for it, and there is anything to lock. A path waits in the
    // queue once only.
    bool requestAutoSaveOnSave(const quor::String& setupPath);
    /// For uploads.
    bool requestAutoSaveWhenProgramming(const quor::String& setupPath);

    /// Gives up all that waits or runs.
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
    /// Nothing while the user has to be asked.
    std::optional<bool> overwrites() const;
    bool askToOverwrite(const quor::String& target);

    std::deque<quor::String> queue;
    std::shared_ptr<Export> running;
    std::optional<bool> overwritesInThisSession;
};
