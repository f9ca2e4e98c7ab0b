using Rollendra.Engine.Audio;
using Rollendra.Engine.Ui;
using Rollendra.Game.Shell;

namespace Rollendra.Game.Ui;

public static partial class Widgets
{
    /// <summary>The standard button, with an icon, a caption or both.</summary>
    public static OldButton PushButton(
        string? icon, string? text, ButtonLook? look = null, TextStyle? style = null, float? radius = null) =>
        OldButton.Create<OldButton>(icon, text, look ?? ButtonLook.White, style ?? Theme.ButtonText, radius ?? Theme.ButtonRadius);

    /// <summary>A flat button, for a list of buttons.</summary>
    public static OldButton RowButton(string text)
    {
        var button =
            PushButton(null, text, new ButtonLook(Theme.Control, Theme.Text), Theme.IsEditor ? null : Style.SmallButton, Theme.FieldRadius);
        button.Depth = 0;
        return button.Sized(height: Theme.RowHeight);
    }

    public static OldButton RoundButton(string icon, float radius = 44, ButtonLook? look = null) =>
        PushButton(icon, null, look, radius: Shape.Pill).AsCircle(radius);

    /// <summary>A small button with an icon, for the editors.</summary>
    public static OldButton EditorButton(string icon)
    {
        using var usage = UiTheme.Editor.MakeCurrent();
        return PushButton(icon, null, style: Style.EditorRow).SizedForIcon(56, 48).With(static button => button.IgnoresSlips = true);
    }

    public static ToggleButton Toggle(string iconWhenOff, string iconWhenOn, ButtonLook? look = null, float? radius = null)
    {
        var toggle =
            OldButton.Create<ToggleButton>(iconWhenOff, null, look ?? ButtonLook.White, Theme.ButtonText, radius ?? Theme.ButtonRadius);
        toggle.IconWhenOff = iconWhenOff;
        toggle.IconWhenOn = iconWhenOn;
        return toggle;
    }

    /// <summary>Makes a button a circle with a large icon. The button must have the radius <see cref="Shape.Pill"/>.</summary>
    public static T AsCircle<T>(this T button, float radius) where T : OldButton
    {
        const float largeRadius = 60;
        var iconPerRadius = radius < largeRadius ? 1.15f : 1.2f;
        button.IconSize = radius * iconPerRadius;
        return button.SizedForIcon(radius * 2, radius * 2);
    }

    /// <summary>Sets the size of a button that shows only an icon, whether it's in a layout or not.</summary>
    public static T SizedForIcon<T>(this T button, float width, float height) where T : OldButton
    {
        button.GetComponent<RowLayout>()!.Padding = default;
        button.Rect().SizeDelta = new Vector2(width, height);
        return button.Sized(width, height, flexibleWidth: 0);
    }

    public static T WhenClicked<T>(this T control, Action action) where T : Component, IClickable =>
        control.With(clickable => clickable.OnClick += action);

    /// <summary>For asynchronous actions. If one fails, the error is logged.</summary>
    public static T WhenClicked<T>(this T control, Func<Task> work) where T : Component, IClickable =>
        control.WhenClicked(() => work().Forget());

    /// <summary>For actions that create or delete something: a double click runs them only once.</summary>
    public static T WhenClickedOnce<T>(this T button, Action action) where T : Button =>
        button.With(static once => once.ActsOnce = true).WhenClicked(action);

    /// <summary>Adds a tooltip, for buttons that show only an icon.</summary>
    public static T WithTooltip<T>(this T control, string text) where T : Selectable =>
        control.With(button => Tooltip.Attach(button, text));

    /// <summary>Gives the control the focus whenever it appears, so that keys and gamepads start there.</summary>
    public static T PreSelected<T>(this T control) where T : Component => control.With(first => UiNavElement.For(first).PreSelected = true);

    /// <summary>Gives a control the focus, and scrolls to it.</summary>
    public static void SelectAndReveal(this Component control)
    {
        EventSystem.Select(control.SceneObject);
        for (var ancestor = control.Transform.Parent; ancestor is not null; ancestor = ancestor.Parent)
            if (ancestor.GetComponent<ScrollView>() is { } view) view.Reveal(control.Rect(), margin: Space.Small);
    }

    /// <param name="eventId">"button", "toggle" or "switch".</param>
    public static T WithSound<T>(this T control, string eventId = "button") where T : Component, IClickable
    {
        var audio = control.GetOrAddComponent<ComponentAudio>();
        audio.component = control;
        audio.eventId = eventId;
        return control;
    }

    /// <summary>Creates an audio source with an interface sound. It doesn't start by itself: the caller has to play it.</summary>
    public static AudioSource Sound(string clip)
    {
        var source = new SceneObject(clip).AddComponent<AudioSource>();
        source.Clip = Sounds.Find(clip);
        source.PlayOnAwake = false;
        source.Group = SoundManager.Instance?.UiGroup;
        return source;
    }
}
