#include "sim/tab/simulator_screen.h"

#include <wx/dcclient.h>
#include <wx/rawbmp.h>

#include <cstring>

#include "framework/base/translate.h"
#include "framework/models/settings_properties.h"
#include "sim/host/simulator.h"
#include "widgets/graphics/canvas_painter.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/windows/app.h"

using quor::translate;

void copyPicture(const SimulatorFrameArea::Picture& picture, wxBitmap& bitmap) {
    const wxSize size(picture.width, picture.height);
    if (!bitmap.IsOk() || bitmap.GetSize() != size) bitmap.Create(size, 32);
    wxAlphaPixelData target(bitmap);
    if (!target) return;
    static_assert(wxAlphaPixelFormat::RED == 0 && std::endian::native == std::endian::little);
    wxAlphaPixelData::Iterator row(target);
    const int width = picture.width;
    for (int y = 0; y < picture.height; ++y, row.OffsetY(target, 1)) {
        const uint8_t* const from = picture.pixels + y * picture.stride;
        uint8_t* const to = &row.Red();
        for (int x = 0; x < width; ++x) {
            uint32_t pixel;
            std::memcpy(&pixel, from + 4 * size_t(x), 4);
            pixel = (pixel & 0xFF00FF00) | (pixel >> 16 & 0xFF) | (pixel & 0xFF) << 16; // swaps blue and red
            std::memcpy(to + 4 * size_t(x), &pixel, 4);
        }
    }
}

SimulatorScreen::SimulatorScreen(qwx::ZoomedWindow* scrolled) : Panel(scrolled), scrolled(*scrolled) {
    setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_APPWORKSPACE));
    SetBackgroundStyle(wxBG_STYLE_PAINT);
    Bind(wxEVT_PAINT, [this](wxPaintEvent&) { paint(); });
    for (const auto& type : {wxEVT_MOTION, wxEVT_LEFT_DOWN, wxEVT_LEFT_DCLICK, wxEVT_LEFT_UP})
        Bind(type, &SimulatorScreen::onMouse, this);
    Bind(wxEVT_MOUSE_CAPTURE_LOST, [this](wxMouseCaptureLostEvent&) { release(); });
}

void SimulatorScreen::setSimulator(Simulator* newSimulator) {
    release();
    if (animation) animation->tick.disconnect(this);
    animation = nullptr;
    frameBitmap = wxBitmap();
    buttons.clear();
    hovered.reset();
    showHovered();
    simulator = newSimulator;
    if (simulator) {
        simulator->sharedMemoryOpened.connect(this, &SimulatorScreen::attachSharedMemory);
        simulator->layoutChanged.connect(this, &SimulatorScreen::showHovered);
        for (const auto* signal : {&simulator->stateChanged, &simulator->hostExited})
            signal->connect(this, [this] { Refresh(); });
        attachSharedMemory();
    }
    Refresh();
}

bool SimulatorScreen::isLinked() const {
    return simulator && simulator->linkActive();
}

void SimulatorScreen::attachSharedMemory() {
    const SimulatorFrameArea* const area = simulator ? simulator->sharedMemory() : nullptr;
    if (!area) return;
    if (!animation) {
        animation = qwx::AnimTimer::instance();
        animation->tick.connect(this, &SimulatorScreen::onAnimationTick);
    }
    buttons.clear();
    for (const auto [x, y, width, height] : area->touchButtons()) buttons.emplace_back(x, y, width, height);
    if (const auto picture = area->firstPicture()) setDisplaySize({picture->width, picture->height});
}

void SimulatorScreen::setDisplaySize(wxSize size) {
    if (std::exchange(display, size) == size) return;
    Refresh();
    sizeChanged.emit();
    qwx::layoutFromTop(this);
}

void SimulatorScreen::onAnimationTick() {
    if (!IsShownOnScreen() || !isLinked() || !simulator->sharedMemory()) return;
    simulator->sharedMemory()->readNewPicture(
        [this](const auto& picture) { copyPicture(picture, frameBitmap); });
    if (frameBitmap.IsOk()) setDisplaySize(frameBitmap.GetSize());
    Refresh();
}

// ---- Painting

void SimulatorScreen::paint() {
    wxPaintDC dc(this);
    qwx::CanvasPainter painter(dc);
    painter.clear(GetBackgroundColour());
    scrolled.DoPrepareDC(dc);
    const qwx::ZoomedWindow::View& view = scrolled.view();
    painter.setTransform(view.zoom, {view.xOffset, view.yOffset});
    if (isLinked() && frameBitmap.IsOk()) painter.drawBitmap(frameBitmap);
    paintFrameRate(dc);
    if (simulator && !simulator->alertText().empty())
        paintMessage(dc, simulator->alertText(), {255, 0, 0}, "warning.48x48");
    else if (!isLinked())
        paintMessage(dc, translate("Simulator is not running"), {214, 156, 86}, "info.48x48");
}

void SimulatorScreen::paintFrameRate(wxDC& dc) {
    ++paintCount;
    const Clock::time_point now = Clock::now();
    if (const std::chrono::duration<double> passed = now - lastRateTime; passed.count() > 1) {
        framesPerSecond = std::exchange(paintCount, 0) / passed.count();
        lastRateTime = now;
    }
    // Shows a fixed rate in the pictures for the manual, which have to look the same each time.
    const double shown = qwx::App::isTakingScreenshots() && framesPerSecond != 0 ? 24 : framesPerSecond;
    wxFont font = GetFont();
    font.SetPointSize(7);
    dc.SetFont(font);
    dc.SetTextForeground(GetForegroundColour());
    dc.DrawText(translate("FPS: %0").arg(shown, 0, 'f', 1).text(),
                scrolled.CalcUnscrolledPosition(wxPoint(10, GetClientSize().y - dc.GetCharHeight() - 10)));
}

void SimulatorScreen::paintMessage(wxDC& dc, const quor::String& text, const wxColour& colour,
                                   const char* iconName) const {
    // The message is centred in the visible part, as the middle of an enlarged display may be out of sight.
    const wxRect visible(scrolled.CalcUnscrolledPosition(wxPoint()), GetClientSize());
    const wxRect area = scrolled.toWindow(wxRect(display)) * visible;
    const qwx::Icon icon = FindThemedPng(iconName);
    const wxSize iconSize = icon.bitmapSize(this);
    const int top = area.y + (area.height - iconSize.y) / 2;
    dc.DrawBitmap(icon.getBitmap(this), area.x + (area.width - iconSize.x) / 2, top - iconSize.y, true);
    dc.SetFont(GetFont());
    dc.SetTextForeground(colour);
    const int left = area.x + (area.width - dc.GetMultiLineTextExtent(text).x) / 2;
    dc.DrawText(text, std::max(left, visible.x), top + dc.GetTextExtent(wxS("XX")).y - 1);
}

// ---- Touch buttons

std::optional<unsigned> SimulatorScreen::buttonAt(wxPoint position) const {
    const wxPoint place = scrolled.CalcUnscrolledPosition(position);
    const auto& [zoom, xOffset, yOffset] = scrolled.view();
    const wxPoint pixel(int(std::floor((place.x - xOffset) / zoom)),
                        int(std::floor((place.y - yOffset) / zoom)));
    const auto found =
        std::ranges::find_if(buttons, [&](const wxRect& button) { return button.Contains(pixel); });
    if (found == buttons.end() || !isLinked()) return std::nullopt;
    return unsigned(found - buttons.begin());
}

void SimulatorScreen::showHovered() {
    SetCursor(wxCursor(hovered ? wxCURSOR_HAND : wxCURSOR_ARROW));
    if (!hovered || !simulator) return UnsetToolTip();
    const quor::String name = simulator->buttonName(*hovered);
    SetToolTip(name.empty() ? translate("Button") : name);
}

void SimulatorScreen::onMouse(wxMouseEvent& event) {
    event.Skip();
    if (event.LeftUp()) release();
    if (pressed) return;
    const std::optional<unsigned> button = buttonAt(event.GetPosition());
    if (std::exchange(hovered, button) != button) showHovered();
    if (!button || !(event.LeftDown() || event.LeftDClick())) return;
    pressed = button;
    CaptureMouse();
    buttonChanged.emit(*button, true);
}

void SimulatorScreen::release() {
    const std::optional<unsigned> button = std::exchange(pressed, std::nullopt);
    if (!button) return;
    if (HasCapture()) ReleaseMouse();
    hovered.reset();
    showHovered();
    buttonChanged.emit(*button, false);
}

// ---- The zoom

SimulatorScreenScrolled::SimulatorScreenScrolled(wxWindow* parent)
    : ZoomedWindow(parent), screen(new SimulatorScreen(this)) {
    setTargetWindow(screen);
    SetScrollRate(16, 16);
    setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_APPWORKSPACE));
    screen->sizeChanged.connect(this, [this] { setContentSize(screen->displaySize()); });
    viewChanged.connect(screen, [this] { screen->Refresh(); });
    setContentSize(screen->displaySize());
    settings().loadFromApp();
}

SimulatorScreenScrolled::~SimulatorScreenScrolled() {
    settings().saveToApp();
    setTargetWindow(nullptr);
}

quor::SettingsProperties SimulatorScreenScrolled::settings() {
    quor::SettingsProperties properties;
    properties.add(
        "SimulatorScreenScrolled/scale", [this] { return zoom(); },
        [this](const quor::Variant& value) {
            const double scale = value.isNumber() ? value.toDouble() : 0;
            if (scale > 0 && scale <= 100) setZoom(scale);
        });
    properties.add(
        "SimulatorScreenScrolled/autofit", [this] { return isFit(); },
        [this](const quor::Variant& value) {
            if (value.type() == quor::Variant::Type::Bool) setFit(value.toBool());
        });
    return properties;
}
