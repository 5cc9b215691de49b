#include "framework/base/delimited_text.h"

namespace quor {

String joinDelimitedFields(const StringList& fields, wxUniChar separator) {
    const String special = String("\"\r\n") + wxString(separator);
    String line;
    bool isFirst = true;
    for (String field : fields) {
        if (!isFirst) line += separator;
        isFirst = false;
        if (field.find_first_of(special) == String::npos) {
            line += field;
        } else {
            field.Replace(L"\"", L"\"\"");
            line += "\"" + field + "\"";
        }
    }
    return line;
}

} // namespace quor
