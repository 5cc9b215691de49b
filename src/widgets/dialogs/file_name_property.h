#pragma once

#include "widgets/properties/typed_property.h"

namespace quor {

/// Paths of files, which the user types or chooses in a file dialog.
class FilenamePolicy : public PropertyPolicy {
  public:
    // What the dialog asks.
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
