#pragma once

#include "framework/units/number_kind.h"
#include "widgets/properties/typed_property.h"

namespace quor {

/// The policy of texts with one line.
class StringPropertyPolicy : public PropertyPolicy {
  public:
    /// Returns the unit that the editor shows.
    units::NumberKindGetter kind;

    String toText(const String& value) const { return value; }
    std::optional<String> fromText(const String& text) const { return text; }
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// The policy of texts with several lines.
class LongStringPropertyPolicy : public StringPropertyPolicy {
  public:
    bool isRichText = false;
    bool isReadOnly = false;
    /// True if the editor's tool tip shows the whole text.
    bool showsToolTip = false;
    /// The height of a rich text editor in lines.
    int lines = 1;

    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;

  private:
    wxWindow* createRichTextEdit(Property& property, wxWindow* parent, long style) const;
    wxWindow* createLongTextEdit(Property& property, wxWindow* parent, long style) const;
};

/// The policy of texts that can't be edited.
class ReadOnlyStringPolicy : public StringPropertyPolicy {
  public:
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// The policy of texts that explain something to the user. They are small and dimmed, and can't be edited.
class InfoTextPolicy : public StringPropertyPolicy {
  public:
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// The policy of texts with placeholders for values. They are never edited together with other texts.
class FormatStringPropertyPolicy : public StringPropertyPolicy {};

extern template class Property2<String, StringPropertyPolicy>;
extern template class Property2<String, LongStringPropertyPolicy>;
extern template class Property2<String, ReadOnlyStringPolicy>;
extern template class Property2<String, InfoTextPolicy>;
extern template class Property2<String, FormatStringPropertyPolicy>;

} // namespace quor
