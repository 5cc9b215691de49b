#pragma once

#include "widgets/frames/dialog.h"

class Setup;
class SetupConversionTask;
class TaskProgressPage;

/// Shows how a conversion goes, and waits until the user has read its messages. Cancelling stops it.
class ConvertSetupDialog final : public qwx::Dialog {
  public:
    ConvertSetupDialog(wxWindow* parent, const quor::String& title);
    ~ConvertSetupDialog() override;

    /// Throws as SetupConverter does.
    void startConversion(const Setup& source, uint16_t targetType, bool resizes);
    /// Null unless the conversion has succeeded, however the dialog has ended.
    const std::shared_ptr<Setup>& convertedSetup() const { return result; }

    TaskProgressPage* const page;
    qwx::Button* const okButton;
    qwx::Button* const cancelButton;

  private:
    void showRunning(bool isRunning);
    void stop();

    std::shared_ptr<SetupConversionTask> task;
    std::shared_ptr<Setup> result;
};
