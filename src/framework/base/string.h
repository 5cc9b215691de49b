#pragma once

#include <iosfwd>
#include <string>
#include <string_view>
#include <vector>

#include <wx/string.h>

namespace quor {

class StringArgs;

/// The text type of the program: the toolkit's string, built from UTF-8, with placeholders to fill.
/// Lengths and positions count whole characters.
class String : public wxString {
  public:
    String() = default;
    String(const wxString& text) : wxString(text) {}
    String(wxString&& text) noexcept : wxString(std::move(text)) {}
    /// Narrow text is UTF-8; a null pointer gives the empty text. Bytes that are no UTF-8 become U+FFFD.
    String(const char* utf8);
    String(std::string_view utf8);
    String(const std::string& utf8) : String(std::string_view(utf8)) {}
    String(const wchar_t* text);
    String(const std::wstring& text) : wxString(text) {}

    String& operator+=(const String& text);
    String& operator+=(const char* utf8) { return *this += String(utf8); }
    String& operator+=(const wchar_t* text) { return *this += String(text); }
    String& operator+=(wxUniChar character);

    bool isEmpty() const { return empty(); }
    /// A copy whose letters A to Z are lower case; all other characters stay.
    String lower() const;
    std::string toUtf8() const;

    /// Cuts or fills the text to |width| characters: to the right end when width is positive, else to the
    /// left.
    void pad(int width, wxUniChar fill = ' ');

    /// Starts a message: the first value takes the lowest placeholder number ("%0", "%1" ... "%{12}"), the
    /// next `arg` the next one. "%%" is a percent sign.
    StringArgs arg(const String& value) const;
    StringArgs arg(const char* utf8) const;
    StringArgs arg(int value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') const;
    StringArgs arg(unsigned value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') const;
    StringArgs arg(long value) const;
    StringArgs arg(unsigned long value) const;
    StringArgs arg(double value, int fieldWidth = 0, char format = 'g', int precision = -1,
                   wxUniChar fill = ' ') const;
};

/// A message whose placeholders are filled when it becomes a String.
class StringArgs {
  public:
    explicit StringArgs(String format) : format(std::move(format)) {}

    StringArgs arg(const String& value) &&;
    StringArgs arg(const char* utf8) && { return std::move(*this).arg(String(utf8)); }
    StringArgs arg(int value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') &&;
    StringArgs arg(unsigned value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ') &&;
    StringArgs arg(long value) &&;
    StringArgs arg(unsigned long value) &&;
    StringArgs arg(double value, int fieldWidth = 0, char format = 'g', int precision = -1,
                   wxUniChar fill = ' ') &&;

    operator String() const { return text(); }
    String text() const;

  private:
    String format;
    std::vector<String> arguments;
};

String operator+(const String& left, const String& right);
String operator+(const String& left, const char* right);
String operator+(const char* left, const String& right);
String operator+(const String& left, const wchar_t* right);
String operator+(const wchar_t* left, const String& right);

bool operator==(const String& left, const char* right);
/// Writes the text as UTF-8.
std::ostream& operator<<(std::ostream& stream, const String& text);

/// The digits of a whole number in base 2, 8, 10 or 16 (upper case, negative numbers as unsigned unless in
/// base 10), fitted to the field width as `String::pad` does.
String formatInteger(int value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ');
String formatInteger(unsigned value, int fieldWidth = 0, int base = 10, wxUniChar fill = ' ');
String toString(int value);

} // namespace quor
