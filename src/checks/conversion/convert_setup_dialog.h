#pragma once

#include "widgets/frames/dialog.h"

class Setup;
class SetupConversionTask;
class TaskProgressPage;

/// Shows the progress of a conversion, and then its messages.
class ConvertSetupDialog final : public qwx::Dialog {
  public:
    ConvertSetupDialog(wxWindow* parent, const quor::String& title);
    ~ConvertSetupDialog() override;

    /// Throws like the constructor of SetupConverter.
    void startConversion(const Setup& source, uint16_t targetType, bool resizes);
    /// Returns the converted setup, or null if the conversion has failed or was cancelled.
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
