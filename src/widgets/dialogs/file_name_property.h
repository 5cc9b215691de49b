#pragma once

#include "widgets/properties/typed_property.h"

namespace quor {

/// The policy of a property that holds a file's path. The user types the path, or chooses a file in a dialog.
class FilenamePolicy : public PropertyPolicy {
  public:
    // The options of the dialog.
    String title;
    String initialPath;
    String defaultExtension;
    String wildcard = "*.*";
    long dialogStyle = 0;

    String toText(const String& path) const { return path; }
    std::optional<String> fromText(const String& text) const { return text; }
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

extern template class Property2<String, FilenamePolicy>;

} // namespace quor
