/*
 * Takes a picture of a window or an open menu and delivers it to the clipboard or a file.
 * `captureWindow` prefers to copy the screen, and lets the window paint itself if it isn't
 * visible, if "print" asks for it, or if the copy fails. A top-level window is copied twice, over
 * white and over black, and `withTransparency` works out from the difference how translucent each
 * pixel is. Nearly every step handles events that may delete the window, so weak references are
 * tested again after them. An image that isn't OK means failure, which `takeScreenshot` turns into
 * an exception.
 */
#include "app/automation/screenshot.h"

#include <algorithm>
#include <type_traits> // wx/weakref.h needs it

#include <wx/clipbrd.h>
#include <wx/frame.h>
#include <wx/image.h>
#include <wx/mstream.h>
#include <wx/utils.h>
#include <wx/weakref.h>

#include "app/automation/automation_windows.h"
#include "app/shell/shell.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/desktop/window_capture.h"
#include "widgets/frames/frame.h"

using quor::String;
using quor::translate;

namespace {

/// A picture, and where it was on the screen.
struct Capture {
    wxImage image;
    // In screen units, while the image is in pixels; `scale` converts between them.
    wxRect area;

    /// The number of pixels for each unit of the screen.
    double scale() const { return area.width > 0 ? double(image.GetWidth()) / area.width : 1; }
};

Capture copyScreen(const wxRect& area) {
    const wxBitmap picture = qwx::gtk::copyScreen(area);
    return {picture.IsOk() ? picture.ConvertToImage() : wxImage(), area};
}

wxRect expanded(wxRect area, const AutomationOptions& options) {
    // Grows the area on all four sides: with 5, an area of 100 by 50 becomes 110 by 60 and starts
    // 5 further left and up. A negative number shrinks it.
    return area.Inflate(readVariantOption(options, "expand").toInt());
}

/// Waits, as window managers take some time to move and draw windows.
void waitUntilDrawn() {
    // Takes at least 50 ms: ten rounds of 5 ms, with events handled in each, so that paint
    // requests arriving late are still served.
    for (int round = 0; round < 10; ++round) {
        handlePendingEvents();
        wxMilliSleep(5);
    }
}

void redraw(wxWindow& window) {
    const wxWeakRef<wxWindow> self(&window);
    window.Refresh();
    window.Update();
    handlePendingEvents();
    // The events may have asked for more painting, or deleted the window.
    if (self) self->Update();
}

// Windows

/// A plain window behind `subject`. It hides all other windows from the picture.
class Matte {
  public:
    Matte(wxWindow& subject, const wxRect& area)
        : subject(&subject),
          frame(new wxFrame(subject.GetParent(), wxID_ANY, String("matte"), area.GetPosition(),
                            area.GetSize(), style(subject))) {
        setColour(*wxWHITE);
        frame->SetSize(area);
        frame->Show();
        waitUntilDrawn();
        // Showing the frame may have put it in front, so the subject is brought forward again. The
        // test needs `this->`, because the plain name means the parameter, which is a dangling
        // reference if the window was deleted during the wait.
        if (this->subject) focusWithKeyboard(subject);
        waitUntilDrawn();
    }
    Matte(const Matte&) = delete;
    ~Matte() {
        // The frame may already be gone, for instance together with its parent.
        if (frame) frame->Destroy();
    }

    void setColour(const wxColour& colour) {
        if (!frame) return;
        frame->SetBackgroundColour(colour);
        // A new background colour shows only after repainting.
        redraw(*frame);
    }

  private:
    static long style(const wxWindow& subject) {
        // This style is valid only for a frame that has a parent.
        const long floats = subject.GetParent() ? wxFRAME_FLOAT_ON_PARENT : 0;
        return wxBORDER_NONE | wxCLIP_CHILDREN | wxFRAME_NO_TASKBAR | floats;
    }

    const wxWeakRef<wxWindow> subject;
    const wxWeakRef<wxFrame> frame;
};

Capture captureTopWindow(wxWindow& window, const wxRect& area) {
    const wxWeakRef<wxWindow> self(&window);
    Matte matte(window, area);
    if (!self) return {};
    // The position and size of the content are read now, because changing the matte's colour
    // handles events, after which `window` may no longer exist.
    const wxPoint corner = window.ClientToScreen(wxPoint()) - area.GetPosition();
    const wxSize content = window.GetClientSize();
    Capture capture = copyScreen(area);
    if (!capture.image.IsOk()) return capture;
    matte.setColour(*wxBLACK);
    waitUntilDrawn();
    const Capture onBlack = copyScreen(area);
    const double scale = capture.scale();
    // The content area in pixels of the image. With a scale of 2, content that starts 30 units
    // below the top of the area starts at row 60.
    const wxRect opaque(int(corner.x * scale), int(corner.y * scale), int(content.x * scale),
                        int(content.y * scale));
    capture.image = withTransparency(capture.image, onBlack.image, opaque);
    return capture;
}

/// Shows a hidden window, and the windows that contain it, while this object exists. Hidden windows aren't
/// painted.
class ShownWindow {
  public:
    explicit ShownWindow(wxWindow& window) {
        for (wxWindow* each = &window; each && !each->IsTopLevel(); each = each->GetParent())
            if (each->Show()) wereHidden.emplace_back(each);
        if (!wereHidden.empty()) waitUntilDrawn();
    }
    ShownWindow(const ShownWindow&) = delete;
    ~ShownWindow() {
        for (const wxWeakRef<wxWindow>& each : wereHidden)
            if (each) each->Hide();
    }

  private:
    std::vector<wxWeakRef<wxWindow>> wereHidden;
};

Capture paintWindow(wxWindow& window) {
    const wxWeakRef<wxWindow> self(&window);
    // Has to live until the picture is taken; its destructor then hides the windows again.
    const ShownWindow shown(window);
    if (!self) return {};
    const wxBitmap picture = qwx::renderWindowToBitmap(window);
    // For a top-level window the area is only the content without the frame, so that `drawPointer`
    // finds the right place in the picture.
    const wxPoint corner =
        window.IsTopLevel() ? window.ClientToScreen(wxPoint()) : window.GetScreenPosition();
    const wxSize size = window.IsTopLevel() ? window.GetClientSize() : window.GetSize();
    return {picture.IsOk() ? picture.ConvertToImage() : wxImage(), {corner, size}};
}

void drawPointer(Capture& capture) {
    const wxPoint position = wxGetMousePosition();
    // A window that has captured the mouse decides on the pointer, even when the mouse is over
    // another window.
    const wxWindow* const below =
        wxWindow::GetCapture() ? wxWindow::GetCapture() : wxFindWindowAtPoint(position);
    if (!below || !capture.image.IsOk()) return;
    const wxCursor cursor = below->GetCursor().IsOk() ? below->GetCursor() : *wxSTANDARD_CURSOR;
    const auto [picture, hotSpot] = qwx::gtk::pointerPicture(cursor);
    if (!picture.IsOk()) return;
    const wxPoint place = position - capture.area.GetPosition();
    // The hot spot is subtracted so that the pointer's tip lands on the mouse position. With the
    // mouse at (130, 70), the area at (100, 50), a scale of 2 and a hot spot of (4, 4), the
    // picture is pasted at (56, 36).
    capture.image.Paste(picture.ConvertToImage(), int(place.x * capture.scale()) - hotSpot.x,
                        int(place.y * capture.scale()) - hotSpot.y, wxIMAGE_ALPHA_BLEND_COMPOSE);
}

wxImage captureWindow(wxWindow& window, const AutomationOptions& options) {
    const wxWeakRef<wxWindow> self(&window);
    if (readBoolOption(options, "focus", true)) focusAndRaise(window);
    if (self) redraw(window);
    // In a hidden top-level window there's nothing to capture, and the empty image makes
    // `takeScreenshot` throw.
    if (!self || !wxGetTopLevelParent(&window)->IsShown()) return {};
    waitUntilDrawn();
    Capture capture;
    if (self && window.IsShownOnScreen() && !readBoolOption(options, "print", false)) {
        const wxRect area = expanded(qwx::gtk::screenArea(window), options);
        capture = window.IsTopLevel() ? captureTopWindow(window, area) : copyScreen(area);
    }
    if (self && !capture.image.IsOk()) capture = paintWindow(window);
    if (readBoolOption(options, "cursor", false)) drawPointer(capture);
    return capture.image;
}

// Menus

wxImage captureMenu(const AutomationOptions& options) {
    const std::optional<wxRect> menu = qwx::gtk::openMenuArea();
    if (!menu || menu->IsEmpty())
        throw AutomationError(AutomationError::Kind::InvalidArgument, translate("No menu is open."));
    return copyScreen(expanded(*menu, options)).image;
}

// File and clipboard

void copyToClipboard(const wxImage& image) {
    const wxClipboardLocker clipboard;
    // If the clipboard can't be locked, no data object is created; otherwise `SetData` takes
    // ownership of it.
    if (!clipboard || !wxTheClipboard->SetData(new wxBitmapDataObject(wxBitmap(image))))
        throw quor::Exception(translate("The clipboard can't be opened."));
}

void save(const wxImage& image, const String& path) {
    const String ending = quor::fileExtensionNoDot(path).lower();
    // At its start, the program registers only the formats that it needs itself.
    if (!wxImage::FindHandler(ending, wxBITMAP_TYPE_ANY)) wxInitAllImageHandlers();
    const wxImageHandler* const format = wxImage::FindHandler(ending, wxBITMAP_TYPE_ANY);
    // The picture is encoded in memory first, so a format that fails leaves an existing file
    // untouched.
    wxMemoryOutputStream file;
    if (!format || !image.SaveFile(file, format->GetType()))
        throw quor::Exception(translate("Pictures can't be saved as \"%0\".").arg(path));
    const auto* const bytes = static_cast<const char*>(file.GetOutputStreamBuffer()->GetBufferStart());
    quor::writeFileBytes(path, {bytes, size_t(file.GetLength())});
}

} // namespace

// Both pictures must have the same size, as their pixels are read in step. A pixel of opacity a
// shows a·c + 255·(1 − a) on white and a·c on black, so the difference gives a, and then c.
wxImage withTransparency(const wxImage& onWhite, const wxImage& onBlack, const wxRect& opaquePart) {
    wxImage result = onWhite.Copy();
    if (!result.HasAlpha()) result.InitAlpha();
    unsigned char* colour = result.GetData();
    const unsigned char* black = onBlack.GetData();
    unsigned char* alpha = result.GetAlpha();
    for (int y = 0; y < result.GetHeight(); ++y) {
        for (int x = 0; x < result.GetWidth(); ++x, colour += 3, black += 3, ++alpha) {
            // Equal pixels are opaque and keep their alpha. The opaque part is skipped too, so
            // that content which changed between the two copies, such as a blinking caret, doesn't
            // become translucent.
            if (std::equal(colour, colour + 3, black) || opaquePart.Contains(x, y)) continue;
            double opacity = 0;
            for (int channel = 0; channel < 3; ++channel)
                opacity += (1 + (black[channel] - colour[channel]) / 255.0) / 3;
            opacity = std::min(opacity, 1.0);
            *alpha = static_cast<unsigned char>(opacity * 255);
            // A fully transparent pixel has no colour to recover, and the division below would be
            // by zero.
            if (opacity <= 0) continue;
            for (int channel = 0; channel < 3; ++channel) {
                // Removes the white that shines through: for the 191 above, (0.749 − 1 + 0.502) /
                // 0.502 is 0.5, stored as 127. Clamping catches results just outside the range
                // when the channels differ in opacity.
                const double own = (colour[channel] / 255.0 - 1 + opacity) / opacity;
                colour[channel] = static_cast<unsigned char>(std::clamp(own, 0.0, 1.0) * 255);
            }
        }
    }
    return result;
}

quor::Variant takeScreenshot(const Shell& shell, const AutomationOptions& options) {
    const quor::FileHandlingScope files(readFileHandlingFlags(options));
    const wxImage image = readBoolOption(options, "menu", false)
                              ? captureMenu(options)
                              : captureWindow(requireAutomationWindow(options, &shell.window), options);
    if (!image.IsOk()) throw quor::Exception(translate("The window isn't shown."));
    const String path = readStringOption(options, "outputFile");
    // The clipboard takes precedence: if it is set, "outputFile" is ignored and no file is
    // written.
    if (readBoolOption(options, "clipboard", false)) {
        copyToClipboard(image);
    } else if (path.empty()) {
        throw AutomationError(AutomationError::Kind::InvalidArgument,
                              translate("The picture has no destination: set outputFile or clipboard."));
    } else {
        save(image, path);
    }
    return {};
}

std::vector<AutomationMember> screenshotMembers() {
    return {AutomationMember::method("TakeScreenShot", {"options"}, takeScreenshot,
                                     "Take a screenshot of a window or the whole application")};
}
