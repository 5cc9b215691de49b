#pragma once

#include <memory>

#include "widgets/frames/dialog.h"

class ScreenLibraryPanel;
class ScreenLibrarySource;
class ScreenLibrarySourcePicker;
class ScreenPage;

namespace qwx {
class CacheContext;
class Label;
class Throbber;
} // namespace qwx

/// Lets the user pick one page of the library. What it remembers stands under keys that begin with
/// `settingsKey`.
class ScreenLibraryDialog final : public qwx::Dialog {
  public:
    /// One of a source's pages.
    ScreenLibraryDialog(wxWindow* parent, const quor::String& title,
                        std::shared_ptr<ScreenLibrarySource> source, const quor::String& settingsKey);
    /// One of the files that the user browses to, at first among their own setups.
    ScreenLibraryDialog(wxWindow* parent, const quor::String& title, qwx::CacheContext& cache,
                        const quor::String& settingsKey);

    ScreenLibraryPanel& libraryPanel() const { return *panel; }
    /// Tells above the screens what choosing one does.
    void setExplanation(const quor::String& text);
    void setLibrarySource(std::shared_ptr<ScreenLibrarySource> source);

    /// The selected page will replace this one, in an undo step of that name. The user is asked first, unless
    /// the page has nothing to lose; "No" leads back to the library.
    void setReplacedPage(ScreenPage& page, const quor::String& stepName);
    void accept() override;

  private:
    bool mayReplace();
    void arrange(const quor::String& settingsKey);
    void onSourceChosen();
    void onBusyChanged(bool isBusy);
    void updateOkButton();
    void clearCache();

    ScreenLibrarySourcePicker* picker = nullptr;
    qwx::Label* explanation = nullptr;
    ScreenLibraryPanel* panel = nullptr;
    qwx::Throbber* busyIndicator = nullptr;
    qwx::Button* okButton = nullptr;
    quor::GuardedPtr<ScreenPage> replaced;
};
