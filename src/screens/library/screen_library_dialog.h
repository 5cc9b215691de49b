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

/// Lets the user choose one page of the library. Its settings have keys that begin with `settingsKey`.
class ScreenLibraryDialog final : public qwx::Dialog {
  public:
    /// Offers the pages of a source.
    ScreenLibraryDialog(wxWindow* parent, const quor::String& title,
                        std::shared_ptr<ScreenLibrarySource> source, const quor::String& settingsKey);
    /// Offers the pages of files. The user can browse for files.
    ScreenLibraryDialog(wxWindow* parent, const quor::String& title, qwx::CacheContext& cache,
                        const quor::String& settingsKey);

    ScreenLibraryPanel& libraryPanel() const { return *panel; }
    /// Sets the text above the screens.
    void setExplanation(const quor::String& text);
    void setLibrarySource(std::shared_ptr<ScreenLibrarySource> source);

    /// Makes the selected page replace `page` when the dialog is accepted. The user is asked first, unless
    /// `page` is empty or new.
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
