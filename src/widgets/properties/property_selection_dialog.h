#pragma once

#include <memory>
#include <unordered_set>
#include <vector>

#include "framework/models/random_access_model.h"
#include "widgets/frames/dialog.h"
#include "widgets/properties/property_model.h"

namespace qwx {

/// Names of properties.
using PropertyNames = std::unordered_set<std::string>;

/// The one column of the list: a label with a check box, which is ticked while the property's name is among
/// the selected ones.
class PropertySelectionTraits : public quor::FieldTraitsColumns<quor::GuardedPtr<quor::Property>> {
  public:
    explicit PropertySelectionTraits(std::shared_ptr<PropertyNames> selected);
};

using PropertySelectionModel = quor::DequeModel<quor::GuardedPtr<quor::Property>, PropertySelectionTraits>;

/// Asks which properties of a form are copied. Each tick counts at once, whatever button ends the dialog.
class PropertySelectionDialog : public Dialog {
  public:
    /// Null offers nothing.
    PropertySelectionDialog(wxWindow* parent, const quor::PropertyModel* properties,
                            std::shared_ptr<PropertyNames> selected);

    /// Those that are ticked, in the order of the form.
    std::vector<quor::Property*> selectedProperties() const;

  private:
    void addProperties(const quor::PropertyModel& properties);

    const std::shared_ptr<PropertyNames> selected;
    PropertySelectionModel offered;
};

/// Asks with the ticks that were left for the same clipboard id. Nothing when the user cancels.
std::vector<quor::Property*> selectPropertiesToCopy(wxWindow* parent, const quor::PropertyModel* properties,
                                                    const quor::String& clipboardId);

} // namespace qwx
