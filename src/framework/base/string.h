#pragma once

#include <compare>
#include <concepts>
#include <cstdint>
#include <functional>
#include <iosfwd>
#include <string>
#include <string_view>
#include <vector>

#include <wx/string.h>

namespace quor {

class StringArgs;

/// Matches the toolkit's own text type, but no type that converts to it, so that calls stay unambiguous.
template <typename T>
concept ToolkitText = std::same_as<T, wxString>;

/// The text type of the program. It adds UTF-8, placeholders and other functions to the toolkit's string.
/// Lengths and positions count whole characters.
class String : public wxString {
  public:
    String() = default;
    String(const String&) = default;
    String(String&& text) noexcept { swap(text); }
    String(const wxString& text) : wxString(text) {}
    String(wxString&& text) noexcept { swap(text); }
    /// Narrow texts are UTF-8. A null pointer gives an empty text. Bytes that aren't UTF-8 become U+FFFD.
    String(const char* utf8) : String(std::string_view(utf8 ? utf8 : "")) {}
    String(std::string_view utf8);
    String(const std::string& utf8) : String(std::string_view(utf8)) {}
    String(const wchar_t* text) : wxString(text ? text : L"") {}
    String(std::wstring_view text) : wxString(text.data(), text.size()) {}
    String(const std::wstring& text) : wxString(text) {}

    String& operator=(const String&) = default;
    String& operator=(String&& text) noexcept;

    String& operator+=(const String& text);
    String& operator+=(const char* utf8) { return *this += String(utf8); }
    String& operator+=(const wchar_t* text) { return *this += String(text); }
    String& operator+=(const ToolkitText auto& text) { return *this += String(text); }
    String& operator+=(wxUniChar character);

    bool isEmpty() const { return empty(); }
    /// Returns the characters themselves. They are valid until the text changes.
    std::wstring_view view() const { return {wx_str(), length()}; }
    std::string toUtf8() const;

    /// Returns a copy with the letters A to Z in lower case. All other characters stay.
    String lower() const;
    /// Returns a copy with the letters a to z in upper case. All other characters stay.
    String upper() const;

    /// Removes white space from the beginning (see `isSpace`).
    void trimLeft();
    /// Removes white space and zero characters from the end.
    void trimRight();
    /// Returns a copy that is trimmed at both ends.
    static String fromTrimmed(const String& text);

    /// Replaces each run of spaces by one space.
    void collapseSpaces();
    /// Removes the searched text wherever it stands. For the letters A to Z, case is ignored.
    void eraseAllNoCase(const String& search);

    /// Cuts or fills the text to |width| characters. If the width is positive, the text is aligned to the
    /// right, otherwise to the left.
    void pad(int width, wxUniChar fill = ' ');
    String padded(int width, wxUniChar fill = ' ') const;

    /// Replaces the placeholder with the lowest number ("%0", "%1" ... "%{12}") by the value. Each further
    /// `arg` replaces the next one. "%%" is a percent sign.
    template <typename Value, typename... Layout>
    StringArgs arg(Value value, Layout... layout) const;

    friend String operator+(const String& left, const String& right);
    friend String operator+(const String& left, const char* right) { return left + String(right); }
    friend String operator+(const char* left, const String& right) { return String(left) + right; }
    friend String operator+(const String& left, const wchar_t* right) { return left + String(right); }
    friend String operator+(const wchar_t* left, const String& right) { return String(left) + right; }
    friend String operator+(const String& left, const ToolkitText auto& right) {
        return left + String(right);
    }
    friend String operator+(const ToolkitText auto& left, const String& right) {
        return String(left) + right;
    }

    friend bool operator==(const String& left, const char* right) { return left == String(right); }
    friend bool operator==(const String& left, const std::string& right) { return left == String(right); }
    /// Compares the characters. Without this operator, pairs and lists of texts would compare addresses.
    template <std::same_as<String> Text>
    friend std::strong_ordering operator<=>(const Text& left, const Text& right) {
        return left.view() <=> right.view();
    }
    /// Writes the text as UTF-8.
    friend std::ostream& operator<<(std::ostream& stream, const String& text);
};

template <typename T>
concept Character = std::same_as<T, char> || std::same_as<T, wchar_t> || std::same_as<T, char32_t>;

/// A message whose placeholders are filled when it is converted to a String. A field width works as in
/// `String::pad`.
class StringArgs {
  public:
    explicit StringArgs(String format) : format(std::move(format)) {}

    StringArgs arg(String value, int fieldWidth = 0, wxUniChar fill = ' ') &&;
    StringArgs arg(const ToolkitText auto& value) && { return std::move(*this).arg(String(value)); }
    StringArgs arg(const char* utf8) && { return std::move(*this).arg(String(utf8)); }
    StringArgs arg(const wchar_t* value, int fieldWidth = 0, wxUniChar fill = ' ') &&;

    /// Adds a whole number, written by `formatInteger`.
    StringArgs arg(int value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') &&;
    StringArgs arg(unsigned value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') &&;
    StringArgs arg(long value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') &&;
    StringArgs arg(unsigned long value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') &&;
    StringArgs arg(long long value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') &&;
    StringArgs arg(unsigned long long value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') &&;

    /// Adds a number, written by `formatDouble`.
    template <std::floating_point Number>
    StringArgs arg(Number value, int fieldWidth = 0, char format = 'g', int precision = -1,
                   wxUniChar fill = ' ') && {
        return std::move(*this).argReal(value, fieldWidth, format, precision, fill);
    }

    /// Adds "true" or "false".
    template <std::same_as<bool> Truth>
    StringArgs arg(Truth value, int fieldWidth = 0, char fill = ' ') && {
        return std::move(*this).arg(String(value ? "true" : "false"), fieldWidth, fill);
    }
    /// Adds the character itself, and not its number.
    template <Character OneCharacter>
    StringArgs arg(OneCharacter value) && {
        return std::move(*this).arg(String(wxString(static_cast<wchar_t>(value))));
    }

    operator String() const { return text(); }
    String text() const;

  private:
    StringArgs argReal(double value, int fieldWidth, char format, int precision, wxUniChar fill) &&;

    String format;
    std::vector<String> arguments;
};

template <typename Value, typename... Layout>
StringArgs String::arg(Value value, Layout... layout) const {
    return StringArgs(*this).arg(std::move(value), layout...);
}

/// Returns the digits of a whole number in base 2, 8, 10 or 16, in upper case. Negative numbers are written
/// as unsigned ones, except in base 10. A field width works as in `String::pad`.
String formatInteger(int value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ');
String formatInteger(unsigned value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ');
String formatInteger(long value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ');
String formatInteger(unsigned long value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ');
String formatInteger(long long value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ');
String formatInteger(unsigned long long value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ');

template <std::integral Number>
String toString(Number value) {
    return formatInteger(value);
}
/// Returns a number with six significant digits. For other forms, use `formatDouble`.
String toString(double value);

/// Returns a hash for containers. Don't store it.
uint64_t hashString(std::wstring_view text);

} // namespace quor

template <>
struct std::hash<quor::String> {
    size_t operator()(const quor::String& text) const { return quor::hashString(text.view()); }
};
