#pragma once

#include <deque>
#include <memory>
#include <optional>

#include "exchange/auto_save_options.h"
#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string_list.h"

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
    // queue once only. The faults are those of the setup, which the user is told again.
    bool requestAutoSaveOnSave(const quor::String& setupPath, const quor::StringList& faults = {});
    /// For uploads.
    bool requestAutoSaveWhenProgramming(const quor::String& setupPath, const quor::StringList& faults = {});

    /// Gives up all that waits or runs.
    void cancelAll();

    static quor::String lockedSetupPath(const quor::String& setupPath, const quor::String& checksum,
                                        AutoSaveLockedSetupNaming naming);

  private:
    class Export;

    struct Request {
        quor::String setupPath;
        quor::StringList faults;
    };

    bool request(const Request& wanted, AutoSaveLockedSetup occasion);
    void startNext();
    void endExport(Export& done);
    void finishExport(Export& done);
    bool mayWrite(const Export& done, const quor::String& target);
    static void tellSaved(const Export& done, const quor::String& target, bool isMoved);
    /// Nothing while the user has to be asked.
    std::optional<bool> overwrites() const;
    bool askToOverwrite(const quor::String& target);

    std::deque<Request> queue;
    std::shared_ptr<Export> running;
    std::optional<bool> overwritesInThisSession;
};
