#include "platform/folders.h"

#include <glib.h>

namespace platform {

std::filesystem::path configurationFolder() {
    return g_get_user_config_dir();
}

std::filesystem::path documentsFolder() {
    const char* const documents = g_get_user_special_dir(G_USER_DIRECTORY_DOCUMENTS);
    return documents ? documents : g_get_home_dir();
}

} // namespace platform
