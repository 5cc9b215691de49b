/*
 * Builds the text from two kinds of sources: version strings, which are parsed and formatted
 * again, and the macros of the wxWidgets and Boost headers, which are fixed at compile time.
 */
#include "app/shell/version_text.h"

#include <wx/version.h>
#include <boost/version.hpp>

#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/services/file_version.h"
#include "store/velmora5.h"

quor::String versionText() {
    using quor::translate;
    quor::String text = translate("Version %1\n").arg(quor::parseVersion(quor::product::version).toString());
    text += translate("Velmora Version: %0\n").arg(quor::parseVersion(VM5_version()).toString());
    text += translate("wxWidgets Version: %0.%1.%2\n")
                .arg(wxMAJOR_VERSION)
                .arg(wxMINOR_VERSION)
                .arg(wxRELEASE_NUMBER);
    // The macro packs three numbers into one: 108300 gives 1, 83 and 0.
    text += translate("Boost Library Version: %0.%1.%2")
                .arg(BOOST_VERSION / 100000)
                .arg(BOOST_VERSION / 100 % 1000)
                .arg(BOOST_VERSION % 100);
    return text;
}
