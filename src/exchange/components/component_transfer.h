#pragma once

#include <memory>
#include <vector>

#include "exchange/xml/transfer_steps.h"
#include "framework/base/rc_object.h"
#include "framework/base/transfer_log.h"

class Setup;
class SetupItem;
class wxWindow;

/// Writes a new setup with only the components and what they need, for the same display. Throws a
/// quor::Exception if that fails.
void saveComponents(const Setup& source, const std::vector<quor::RCPtr<SetupItem>>& components,
                    const quor::String& path, const TransferProgress& progress = {});

struct ComponentTransfer {
    quor::String path; ///< empty if the user has chosen no file
    TransferLog messages;
    bool hasFailed = false;
};

// Both functions ask the user for the components and the file. Errors are among the messages.
ComponentTransfer exportSetupComponents(wxWindow* parent, const std::shared_ptr<Setup>& setup);
ComponentTransfer importSetupComponents(wxWindow* parent, const std::shared_ptr<Setup>& target);
