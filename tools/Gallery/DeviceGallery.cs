/*
 * Polls keyboard, mouse, fingers, gamepads and sensors every frame and shows the readings as
 * labels and moving discs, beside buttons that try out cursors and sounds. Build lays out the
 * page, puts the component on the first column and calls Fill at once, because Update writes to
 * the labels and shapes that Fill creates. The button handlers run apart from Update and act on
 * the cursor, the looping music or the mixer group. Both the music and the single sounds go
 * through that group, so one button can soften them together.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Input;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Tools.Galleries;

/// <summary>Shows what the devices report at the moment, and lets sounds and cursors be tried.</summary>
public sealed class DeviceGallery : Component
{
    /// <summary>
    /// Sizes both arrays and the number of rows. Gamepads beyond the fourth are not shown.
    /// </summary>
    private const int MaxGamepads = 4;
    /// <summary>
    /// Half of what the 128 wide field leaves around the 40 wide disc: (128 - 40) / 2 = 44. At full
    /// deflection along one axis the disc just touches the rim.
    /// </summary>
    private const float StickReach = 44;

    private readonly MixerGroup group = new("Gallery");
    private readonly Label[] pads = new Label[MaxGamepads];
    private readonly Shape[] sticks = new Shape[MaxGamepads];
    private Label keys = null!, mouse = null!, fingers = null!, tilt = null!;
    private Shape level = null!;
    private AudioSource theme = null!;

    public static void Build(Component page)
    {
        var columns = InterfaceGallery.Page(page, GoogleIcons.videogame_asset, "DEVICES");
        columns[0].SceneObject.AddComponent<DeviceGallery>().Fill(columns);
    }

    private void Fill(ColumnLayout[] columns)
    {
        var typed = InterfaceGallery.Section(columns[0], "KEYBOARD, MOUSE AND FINGERS");
        keys = AddReading(typed);
        mouse = AddReading(typed);
        fingers = AddReading(typed);
        AddCursors(columns[0]);
        AddGamepads(columns[1]);
        AddSensors(columns[2]);
        AddSounds(columns[3]);
    }

    private static Label AddReading(Component section)
    {
        var label = section.Add(Text("", Style.Body));
        label.Wrap = true;
        return label.Sized(height: 110);
    }

    private static void AddCursors(Component column)
    {
        var section = InterfaceGallery.Section(column, "CURSOR");
        AddKey(section, GoogleIcons.mouse, "ARROW", () => Cursor.SetPicture(null));
        AddKey(section, GoogleIcons.palette, "PICTURE", () => CursorManager.SetState(CursorManager.State.ResizeHorizontal));

        // Nobody can click a button with a hidden or locked cursor, so the cursor comes back by itself after a while.
        AddKey(section, GoogleIcons.visibility_off, "HIDE FOR A WHILE", () => HideCursor(section, locked: false));
        AddKey(section, GoogleIcons.lock_icon, "LOCK FOR A WHILE", () => HideCursor(section, locked: true));
    }

    private static void HideCursor(Component owner, bool locked)
    {
        Cursor.Visible = false;
        Cursor.Locked = locked;
        // Both buttons end in the same state, visible and unlocked, so the callback captures
        // nothing and can be static.
        owner.RunDelayed(3, static () => (Cursor.Visible, Cursor.Locked) = (true, false));
    }

    private void AddGamepads(Component column)
    {
        var section = InterfaceGallery.Section(column, "GAMEPADS");
        for (var i = 0; i < MaxGamepads; i++)
        {
            var row = section.Add(Row(24));
            var field = row.Add(Box(Style.Ink2, Shape.Pill)).Sized(128, 128);
            // The row number also picks the colour, so Style.Players needs at least MaxGamepads
            // entries.
            sticks[i] = field.Add(Box(Style.Players[i], Shape.Pill)).At(Corner.Center, 0, 0, 40, 40);
            pads[i] = row.Add(Text("", Style.Body)).Sized(height: 128, flexibleWidth: 1);
            pads[i].Wrap = true;
        }
    }

    private void AddSensors(Component column)
    {
        var section = InterfaceGallery.Section(column, "HOW THE DEVICE IS HELD");
        var field = section.Add(Area()).Sized(height: 260).Add(Box(Style.Ink2, Shape.Pill)).At(Corner.Center, 0, 0, 240, 240);
        level = field.Add(Box(Style.Focus, Shape.Pill)).At(Corner.Center, 0, 0, 56, 56);
        tilt = AddReading(section);
    }

    private void AddSounds(Component column)
    {
        // The music needs a source that stays, since its buttons stop it and change its filter
        // while it plays. The short sounds go through Play instead.
        theme = SceneObject.AddComponent<AudioSource>();
        theme.Clip = Sounds.Find("theme");
        theme.Loop = true;
        theme.Group = group;
        theme.Volume = 0.6f;
        var section = InterfaceGallery.Section(column, "SOUND");
        var once = Sounds.Find("bumper");
        AddKey(section, GoogleIcons.play_arrow, "ONCE", () => Play(once));
        AddKey(section, GoogleIcons.arrow_upward, "HIGHER", () => Play(once, pitch: 2));
        AddKey(section, GoogleIcons.arrow_back, "FROM THE LEFT", () => Play(once, side: -3));
        AddKey(section, GoogleIcons.arrow_forward, "FROM THE RIGHT", () => Play(once, side: 3));
        AddKey(section, GoogleIcons.loop, "MUSIC", () =>
        {
            if (theme.IsPlaying) theme.Stop();
            else theme.Play();
        });
        // The filter's own value serves as the switch: below 1000 counts as muffled and goes to
        // 22000, anything else goes to 700. Only the music is affected, not the single sounds.
        AddKey(section, GoogleIcons.volume_mute, "MUFFLED", () => theme.LowPass = theme.LowPass < 1000 ? 22000 : 700);
        AddKey(section, GoogleIcons.volume_down, "ALL SOFTER", () => group.Volume = group.Volume < 0 ? 0 : -12);
    }

    /// <summary>
    /// Puts the sound beside the listener, along its right-hand axis: -3 is three units to the
    /// left. With side 0 the blend is 0 and the place plays no part, otherwise it is 1. The
    /// listener is looked up at each press, and the scene must have one.
    /// </summary>
    private void Play(AudioClip clip, float pitch = 1, float side = 0)
    {
        var ear = SceneManager.Find<AudioListener>()!.Transform;
        AudioSource.PlayAt(clip, ear.Position + ear.Right * side, pitch: pitch, group: group, spatialBlend: side == 0 ? 0 : 1);
    }

    private static void AddKey(Component section, string icon, string text, Action act) =>
        section.Add(PushButton(icon, text, ButtonLook.Dark, Style.SmallButton, 20)).Sized(height: 76).OnClick += act;

    protected override void Update()
    {
        keys.Text = "KEYS " + string.Join(" + ", Enum.GetValues<KeyCode>().Where(Keyboard.IsDown));
        var buttons = string.Join(" + ", Enum.GetValues<MouseButton>().Where(Mouse.IsDown));
        mouse.Text = $"MOUSE {Mouse.Position.x:0}, {Mouse.Position.y:0} {buttons}";
        fingers.Text = "FINGERS "
            + string.Join("  ", Touches.All.Select(touch => $"{touch.Id}: {touch.Position.x:0}, {touch.Position.y:0}"));
        for (var i = 0; i < MaxGamepads; i++) ShowGamepad(i);

        var up = Sensors.Up;
        // For an up vector of length 1 the disc moves at most 90 from the middle. With its own
        // radius of 28 that makes 118, still inside the field's radius of 120.
        level.Rect.AnchoredPosition = new Vector2(up.x, up.y) * 90;
        tilt.Text = !Sensors.HasAccelerometer ? "NO SENSOR" : Sensors.HasGyroscope ? "ACCELEROMETER AND GYROSCOPE" : "ACCELEROMETER";
    }

    private void ShowGamepad(int index)
    {
        // The list is read anew every frame, so a gamepad plugged in or pulled out shows without
        // any event. Rows past the end of the list get null and show the hint.
        var pad = index < Gamepads.Connected.Count ? Gamepads.Connected[index] : null;
        sticks[index].SceneObject.Active = pad != null;
        pads[index].Text = pad == null ? "PLUG ONE IN" : Describe(pad);
        if (pad == null) return;
        // Each direction of the stick is an element of its own, so opposite ones are subtracted to
        // get a signed axis. Right at 0.5 and left at 0 move the disc 0.5 * 44 = 22 to the right.
        sticks[index].Rect.AnchoredPosition = StickReach * new Vector2(
            pad.Value(GamepadElement.LeftStickRight) - pad.Value(GamepadElement.LeftStickLeft),
            pad.Value(GamepadElement.LeftStickUp) - pad.Value(GamepadElement.LeftStickDown));
    }

    /// <summary>
    /// The name comes first, then one line for each element held down. With nothing held only the
    /// name is left.
    /// </summary>
    private static string Describe(Gamepad pad) =>
        string.Join("\n", [pad.Name, .. Enum.GetValues<GamepadElement>().Where(pad.IsDown).Select(Gamepad.NameOf)]);
}
