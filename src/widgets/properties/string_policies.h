#pragma once

#include "framework/units/number_kind.h"
#include "widgets/properties/typed_property.h"

namespace quor {

/// Texts of one line.
class StringPropertyPolicy : public PropertyPolicy {
  public:
    /// For a number that may also be a word. The editor shows its unit.
    units::NumberKindGetter kind;

    String toText(const String& value) const { return value; }
    std::optional<String> fromText(const String& text) const { return text; }
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// Texts of several lines.
class LongStringPropertyPolicy : public StringPropertyPolicy {
  public:
    bool isRichText = false;
    bool isReadOnly = false;
    /// Whether the editor shows the whole text in its tool tip.
    bool showsToolTip = false;
    /// The editor's height.
    int lines = 1;

    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;

  private:
    wxWindow* createRichTextEdit(Property& property, wxWindow* parent, long style) const;
    wxWindow* createLongTextEdit(Property& property, wxWindow* parent, long style) const;
};

/// Texts that are shown, but not edited.
class ReadOnlyStringPolicy : public StringPropertyPolicy {
  public:
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// Texts that explain something to the user: small and dimmed, and not edited.
class InfoTextPolicy : public StringPropertyPolicy {
  public:
    wxWindow* createEditor(Property& property, const PropertyEditorContext& context, long style) const;
};

/// Texts with places for values. They are edited as other texts, but never together with them.
class FormatStringPropertyPolicy : public StringPropertyPolicy {};

extern template class Property2<String, StringPropertyPolicy>;
extern template class Property2<String, LongStringPropertyPolicy>;
extern template class Property2<String, ReadOnlyStringPolicy>;
extern template class Property2<String, InfoTextPolicy>;
extern template class Property2<String, FormatStringPropertyPolicy>;

} // namespace quor
