"""Walks the road of docs/first-steps.md: from a new setup to one on the display, and back.

    first_steps.py FOLDER [DBC [PICTURES]]

The program runs, and nothing else that uses its display server. Files are written to the folder, pictures of the road
to the other one.
"""

import filecmp

from driver import *

home = os.path.abspath(os.path.join(os.path.dirname(__file__), "../.."))
folder = os.path.abspath(sys.argv[1])
dbc = os.path.abspath(sys.argv[2] if len(sys.argv) > 2 else home + "/docs/first-steps/motor.dbc")
pictures = sys.argv[3] if len(sys.argv) > 3 else None


def title(setup):
    return setup + " - QUOR Varneth"


untitled, changed = title("Untitled"), title("*Untitled [Modified]")


def picture(name):
    """Of the whole screen, once nothing moves on it any more. The pointer gives no hints over the title."""
    if not pictures:
        return
    xdotool("mousemove", 640, 5, "sleep", 1.5)
    subprocess.run(["import", "-window", "root", "-trim", "+repage", f"{pictures}/{name}.png"], check=True)


def show(page):
    varneth.put("CurrentTabID", page)


def command(name):
    """One that opens a dialog, for which the call doesn't wait."""
    varneth.InvokeAction("actions/" + name, {"deferred": True})


def choose_channel(name, inside, number=0):
    """Types the channel's name into the picker of that number."""
    click("ChannelPicker", inside, number, x=20)
    enter(name)


def checked():
    """What the status bar tells of the setup's faults, the worst ones alone."""
    return find("SetupCheckStatusPanel")["tip"].partition("\n\n")[2].splitlines()


def create_setup():
    command("fileNew")
    active("New Setup")
    click_cell("qwx::ModelGrid", "JW6", inside="NewSetupDialog", count=2)
    active(untitled)


def import_signals():
    show("can")
    click("CanReceiveTab/importDropButton")
    time.sleep(0.5)
    press("Down", "Return")
    choose_file("Import CAN", dbc)
    accept("Import CAN on Port 1", "alt+o")
    active(changed)
    click_cell("CanReceiveTab/signalsGrid", "DI_motorRPM")


def compute_power():
    show("channels")
    click("ChannelList/addButton", "ChannelsTab")
    click("ChannelEditor/channelName")
    enter("Motor Power")
    click("ChannelType/math")
    click("ChannelEditorPageMath/code", y=10)
    xdotool("type", "--delay", 5, "$1 * $2 / 9549")
    click("ChannelEditorPageMath/apply")
    choose_channel("DI_torqueMotor", "ChannelEditorPageMath")
    choose_channel("DI_motorRPM", "ChannelEditorPageMath", 1)
    picture("power")


def watch_speed():
    show("logic")
    click("ChannelList/addButton", "LogicChannelsTab")
    click("LogicEditor/channelName")
    enter("Overspeed")
    conditions = "LogicEditorPageChannel/conditionGrid"
    click_cell(conditions, 0, 0, count=2)
    enter("DI_motorRPM")
    click_cell(conditions, 0, 1, count=2)
    press("Down", "Down", "Return")
    click_cell(conditions, 0, 2, count=2)
    enter("12000")


def light_led():
    show("setup")
    varneth.put("CurrentSubTabID", "leds")
    click("LEDRulesSetup/add_rule")
    wait(lambda: "Add Rule" in output("xdotool", "getactivewindow", "getwindowname"), "the rule's name")
    enter("Overspeed")
    active("Edit Rule")
    click("qwx::ItemSelectorStrip", "LEDRuleDialog", x=20)
    click("Edit...", "LEDRuleLogicSummaryEditor")
    active("Edit LED Rule Condition Logic")
    click_cell("qwx::ModelGrid", 0, 0, "LEDRuleLogicEditorDialog", 2)
    enter("Overspeed")
    click("Close", "LEDRuleLogicEditorDialog")
    active("Edit Rule")
    click("LEDStatesPicker/button")
    active("LED Pattern Editor")
    click("qwx::ModelComboBox", "LEDStatesDialog")
    press("Down", "Return")
    click("LEDStatesDialog/ok")
    active("Edit Rule")
    picture("led")
    click("LEDRuleDialog/ok")
    active(changed)


def open_alarm_page():
    show("events")
    click_cell("EventsTab/actions", "Overspeed")
    click("qwx::Button", "EventsTab")
    active("Add Effect")
    click_cell("qwx::ModelGridAuto", "Open screen 2", inside="AddEffectDialog", count=2)
    active(changed)


def send_power():
    show("can")
    tabs = settled("qwx::TabBar", "CanTab")["screen"]
    click_at(tabs["x"] + 290, tabs["y"] + 10)
    click("CanTransmitTab/insertSignalButton")
    click_cell("CanTransmitTab/messagesGrid", 0, 1)
    click("Add", "CanTransmitTab", 1)
    active("Channel Selection")
    click_cell("qwx::ModelGridAuto", "Motor Power", inside="AddCanTransmitSignalDialog", count=2)
    active(changed)


def log_power():
    show("logger")
    click_cell("LoggerTab/channelsGrid", "Motor Power", 1, count=2)
    time.sleep(0.5)
    press(*["Down"] * 5, "Return")
    click("LoggerTab/triggerLogAlways", x=8)


def add_gauge(kind, place, channel=None, value=None):
    """Drags it out of the palette, and types where it stands and how large it is, as far as it can be told."""
    form = "ScreensTabPanel"
    before = list(windows())
    page = find("ScreenPanel", everything=before)
    click_window(page, x=4, y=4)  # beside the display's page, so that nothing is selected
    wait(lambda: not find("Display Name", form), "an empty selection")
    palette = find("GaugeListPanel", everything=before)["screen"]
    area = page["screen"]
    drag((palette["x"] + 16 + 32 * kind, palette["y"] + 16), (area["x"] + area["w"] // 2, area["y"] + area["h"] // 2))
    settled("Display Name", form)
    shown = list(windows())
    if channel:
        click_window(find("ChannelPicker", form, everything=shown), x=20)
        enter(channel)
    if value is not None:
        click_window(find("qwx::DoubleEdit", form, everything=shown))
        enter(str(value))
    click_window(find("qwx::IntegerEdit<long>", form, everything=shown))
    for length in place:
        enter(str(length), "Tab")
        time.sleep(0.3)  # nobody types faster


def set_property(name, number=None):
    """Turns the wheel over the form until it shows the property's row, and back again. Without a number, it ticks."""
    form = "ScreensTabPanel"
    end = find(form)["screen"]
    turns = 0
    while (row := settled(name, form)["screen"])["y"] > end["y"] + end["h"] - 30:
        xdotool("mousemove", row["x"] + 5, end["y"] + end["h"] // 2, "click", 5)
        turns += 1
    click_at(row["x"] + (8 if number is None else row["w"] + 20), row["y"] + row["h"] // 2)
    if number is not None:
        enter(str(number))
    xdotool("mousemove", row["x"] + 5, end["y"] + end["h"] // 2, *["click", 4] * turns)


def lay_out_screen():
    dial, value, text, bar, image = 17, 1, 2, 12, 5
    show("design")
    add_gauge(image, (610, 30))
    click("qwx::Button", "GraphicPicker", 2)
    choose_file("Select Image File", home + "/docs/first-steps/team.png")
    active(changed)
    add_gauge(value, (730, 200), "DI_vehicleSpeed", 132)
    click("GaugeFontSelector/fontSize", "ScreensTabPanel", x=15)
    enter("60")
    set_property("Format", "###")
    add_gauge(bar, (480, 40, 90, 380), "Motor Power", 60)
    set_property("End", 100)
    set_property("Segment Size", 10)
    add_gauge(dial, (30, 40, 400, 400), "DI_motorRPM", 7000)
    for name, number in ("End", 12000), ("Segment Size", 1000), ("Label Divisor", 1000):
        set_property(name, number)
    set_property("Smooth Position")
    picture("screen")
    click("ScreenEditor/NextPage")
    add_gauge(text, (200, 200))
    click("ScreenEditor/PrevPage")


def check_setup():
    """A new setup has this warning too."""
    wait(lambda: checked() == ["Odometer input 'Speed Input' does not have an input"], "a setup without errors")
    show("setup")
    varneth.put("CurrentSubTabID", "odometer")
    choose_channel("DI_vehicleSpeed", "OdometerSetupPanel")
    wait_until_sound()
    show("design")  # in a text, undo takes back the typing


def wait_until_sound():
    wait(lambda: not checked(), "a setup without faults, and not with " + str(checked()))


def undo_and_redo():
    steps = 0
    while failure(varneth.InvokeAction, "actions/undo", {}) == "no failure":
        steps += 1
        assert steps < 200, "Undo doesn't come to an end"
    active(untitled)
    assert steps > 20, f"Only {steps} steps to undo"
    for _ in range(steps):
        varneth.InvokeAction("actions/redo", {})
    active(changed)
    wait_until_sound()


def save():
    press("ctrl+s")
    choose_file("Save Setup", folder + "/road")
    active(title("road.jw6.qvn"))


def start_display():
    """A simulated one. It has to be alone: the program would rather select a real one."""
    global display
    serial = str(os.getpid())
    program = [home + "/build/bin/simulated_display", "JW6", serial]
    display = subprocess.Popen(program, stdin=subprocess.PIPE, stdout=subprocess.DEVNULL)  # ends with its input

    def serials():
        displays = Object(varneth.CreateDeviceList(), "IVarnDeviceList")
        return [displays.SerialNumberAt(index) for index in range(displays.get("Count"))]

    wait(lambda: serials() == [serial], "the simulated display, and no other one")


def wait_for_display(title):
    """A list of displays selects one a moment after it has opened. It has a single colour at its edge until then."""
    active(title)
    area = settled("qwx::CommandList", "DeviceListUI")["screen"]
    edge = f"1x{area['h'] - 20}+{area['x'] + area['w'] - 10}+{area['y'] + 10}"
    colours = ("import", "-window", "root", "-crop", edge, "-format", "%k", "info:")
    wait(lambda: int(output(*colours)) > 1, "a selected display")


def upload():
    press("F7")
    wait_for_display("Upload Setup")
    click("UploadSetup/uploadOriginal")
    click("Upload", "UploadSetupDialog")
    picture("upload")
    click("Close", "UploadSetupDialog")
    active(title("road.jw6.qvn"))


def read_back():
    command("downloadFromDisplay")
    wait_for_display("Download Setup")
    click("Download", "DownloadSetupDialog")
    choose_file("Save Downloaded Setup", folder + "/back.jw6.qvn")
    click("Close", "DownloadSetupDialog")
    assert filecmp.cmp(folder + "/road.jw6.qvn", folder + "/back.jw6.qvn", shallow=False)


def convert():
    command("fileConvertCurrentSetup")
    active("Convert JW6 Setup To")
    click_cell("qwx::ModelGrid", "WZN700", inside="NewSetupDialog", count=2)
    accept("Convert Setup")
    active(title("road Converted.wzn700.qvn"))


def exchange_xml():
    command("exportXml")
    choose_file("Export Setup to XML", folder + "/road.xml")
    wait(lambda: os.path.exists(folder + "/road.xml"), "the setup's XML")
    command("importXml")
    choose_file("Import Setup from XML", folder + "/road.xml")
    active(changed)
    show("design")
    click_cell("qwx::TreeGridAuto", "Round Tacho: DI_motorRPM", inside="GaugeTreePanel")
    press("ctrl+s")
    choose_file("Save Setup", folder + "/again")
    active(title("again.wzn700.qvn"))


def main():
    for step in (
        create_setup,
        import_signals,
        compute_power,
        watch_speed,
        light_led,
        open_alarm_page,
        send_power,
        log_power,
        lay_out_screen,
        check_setup,
        undo_and_redo,
        save,
        start_display,
        upload,
        read_back,
        convert,
        exchange_xml,
    ):
        start = time.monotonic()
        step()
        print(f"{step.__name__}: {time.monotonic() - start:.1f} s", flush=True)


if __name__ == "__main__":
    main()
