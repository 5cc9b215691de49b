/*
 * Adds both texts of a GTK message box to the fixture's message, then answers the box with OK.
 */
#include "features/channels/channel_editor_fixture.h"

#include <gtk/gtk.h>

void ChannelEditorFixture::closeMessage(GtkDialog* box) {
    for (const char* part : {"text", "secondary-text"}) {
        gchar* text = nullptr;
        g_object_get(box, part, &text, nullptr);
        if (text) message += text;
        g_free(text);
    }
    gtk_dialog_response(box, GTK_RESPONSE_OK);
}
