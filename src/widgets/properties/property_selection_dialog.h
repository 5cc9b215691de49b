#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "framework/models/random_access_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/properties/property_model.h"

namespace qwx {

using PropertyNames = std::unordered_set<std::string>;

/// Gives the list of properties one column: labels with check boxes. A box is ticked if the property's name
/// is among the selected ones.
class PropertySelectionTraits : public quor::FieldTraitsColumns<quor::GuardedPtr<quor::Property>> {
  public:
    explicit PropertySelectionTraits(std::shared_ptr<PropertyNames> selected);
};

using PropertySelectionModel = quor::DequeModel<quor::GuardedPtr<quor::Property>, PropertySelectionTraits>;

/// Asks which properties of a form are copied. Ticks are kept even if the user cancels.
class PropertySelectionDialog : public Dialog {
  public:
    /// With null, no properties are offered.
    PropertySelectionDialog(wxWindow* parent, const quor::PropertyModel* properties,
                            std::shared_ptr<PropertyNames> selected);

    /// Returns the ticked properties, in the order of the form.
    std::vector<quor::Property*> selectedProperties() const;

  private:
    void addProperties(const quor::PropertyModel& properties);

    const std::shared_ptr<PropertyNames> selected;
    PropertySelectionModel offered;
};

/// Asks which properties are copied, beginning with the last ticks for the same clipboard id. Returns an
/// empty list if the user cancels.
std::vector<quor::Property*> selectPropertiesToCopy(wxWindow* parent, const quor::PropertyModel* properties,
                                                    const quor::String& clipboardId);

} // namespace qwx
