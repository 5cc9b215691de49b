#pragma once

#include "features/logic/notification_messages.h"
#include "features/logic/sensor_entry_model.h"

/// The messages of a notification channel as a table that the user edits.
class NotificationMessageModel final : public SensorEntryModel {
  public:
    /// The columns by their positions.
    enum Place { Input, Label, LabelInput, LabelInputFormat };

    NotificationMessageModel();

    NotificationMessages messages() const { return NotificationMessages(channel()); }

  private:
    void addInput(Place place, std::string_view helpKey, NotificationMessages::Input which);
    void addText(Place place, std::string_view helpKey, const quor::String& sample,
                 NotificationMessages::Text which);
    void removeEntries(const std::vector<uint32_t>& positions) override;
};
