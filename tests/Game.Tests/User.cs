using Rollendra.Engine.App;
using Rollendra.Engine.Input;
using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using Xunit;

namespace Rollendra.Game.Tests;

/// <summary>
/// A simulated user, who finds elements by their texts, and uses the real pointer, keys and gamepad. The test fails if the user tries to
/// click something that is covered, hidden or disabled.
/// </summary>
internal sealed class User(HeadlessHost host)
{
    /// <summary>Longer than a double click, and than a dialog's buttons take to pop in.</summary>
    private const float Pause = 0.65f;

    private Gamepad? pad;

    /// <summary>All texts that can be read now; those beneath a dialog don't count.</summary>
    public List<string> Texts => [.. Readable().Select(label => label.Text)];

    /// <summary>What is written on the control that has the focus.</summary>
    public string Focused => string.Join(" ", EventSystem.Selected?.GetComponentsInChildren<Label>().Select(label => label.Text) ?? []);

    public bool Sees(string text) => Readable().Any(label => label.Text == text);

    /// <summary>Waits until a text or glyph is there; of several, the uppermost one.</summary>
    public Label Find(string text, float maxSeconds = 3)
    {
        if (!host.StepUntil(() => Sees(text), maxSeconds)) Assert.Fail($"No \"{text}\" among: {string.Join(" | ", Texts)}");
        return Readable().Where(label => label.Text == text).OrderByDescending(label => label.Canvas!.Root.SortingOrder).First();
    }

    /// <summary>The nearest control of a kind beside or below a caption.</summary>
    public T FindBeside<T>(string caption) where T : class
    {
        for (var around = Find(caption).Transform; around is not null; around = around.Parent)
            if (around.GetComponentInChildren<T>() is { } control) return control;
        throw new InvalidOperationException($"No {typeof(T).Name} near \"{caption}\".");
    }

    public void Click(string text, MouseButton button = MouseButton.Left) => Click(Find(text), button);

    public void Click(Component element, MouseButton button = MouseButton.Left) => ClickAt(ScrollIntoReach(element), button);

    public void DoubleClick(string text) => DoubleClick(Find(text));

    public void DoubleClick(Component element)
    {
        var position = ScrollIntoReach(element);
        Tap(position, MouseButton.Left);
        ClickAt(position);
    }

    /// <summary>Clicks beside a dialog.</summary>
    public void ClickBackground() => ClickAt(new Vector2(2, 2));

    /// <param name="position">In pixels from the window's lower left corner.</param>
    /// <param name="pause">How many seconds to wait after the click.</param>
    public void ClickAt(Vector2 position, MouseButton button = MouseButton.Left, float pause = Pause)
    {
        Tap(position, button);
        host.Step(pause);
    }

    /// <summary>Taps with a finger.</summary>
    public void Touch(Vector2 position, float pause = Pause)
    {
        var finger = Touches.Begin(position);
        host.Step();
        Touches.End(finger);
        host.Step();
        host.Step(pause);
    }

    public void Drag(string from, string to) => Drag(ScrollIntoReach(Find(from)), CenterOf(Find(to)));

    public void Drag(Vector2 from, Vector2 to, MouseButton button = MouseButton.Left)
    {
        const int steps = 8;
        MoveTo(from);
        Mouse.Press(button);
        host.Step();
        for (var step = 1; step <= steps; step++) MoveTo(Vector2.Lerp(from, to, (float)step / steps));
        Mouse.Release(button);
        host.Step(Pause);
    }

    public void MoveTo(Vector2 position)
    {
        Mouse.MoveTo(position);
        host.Step();
    }

    public void Type(string text)
    {
        foreach (var letter in text)
        {
            Keyboard.Type(letter.ToString());
            host.Step();
        }
    }

    /// <summary>Clicks into a field and replaces its text.</summary>
    public void Fill(Component field, string text)
    {
        Click(field);
        Press(KeyCode.LeftControl, KeyCode.A);
        Press(KeyCode.Delete);
        Type(text);
    }

    /// <summary>Holds the keys down in their order, then lets them all go.</summary>
    public void Press(params KeyCode[] keys)
    {
        foreach (var key in keys)
        {
            Keyboard.Press(key);
            host.Step();
        }

        foreach (var key in keys.Reverse()) Keyboard.Release(key);
        host.Step();
    }

    /// <summary>Taps the elements one after the other, on a gamepad that is plugged in for that.</summary>
    public void PressGamepad(params GamepadElement[] elements)
    {
        pad ??= Gamepads.Connect("Pad", "pad");
        foreach (var element in elements)
        {
            pad.Set(element, 1);
            host.Step();
            pad.Set(element, 0);
            host.Step(2 * host.FrameLength);
        }
    }

    /// <summary>Scrolls to an element and waits until it has come to rest where a click would reach it.</summary>
    /// <returns>The element's centre in the window, in pixels.</returns>
    public Vector2 ScrollIntoReach(Component element, float maxSeconds = 3)
    {
        var position = Vector2.One * float.NegativeInfinity;
        host.Step();
        if (!host.StepUntil(ScrollThereAndCheck, maxSeconds))
            Assert.Fail($"{element} can't be reached: {EventSystem.Raycast(position)?.Name} is there.");
        if (element.GetComponentInParent<Selectable>() is { IsInteractable: false }) Assert.Fail($"{element} is disabled.");
        return position;

        bool ScrollThereAndCheck()
        {
            element.GetComponentInParent<ScrollView>()?.Reveal(element.Rect());
            var previousPosition = position;
            position = CenterOf(element);
            var isAtRest = (position - previousPosition).LengthSquared < 1;
            return isAtRest && element.Transform.LossyScale.x > 0 && IsReachedAt(element, position);
        }
    }

    public static Vector2 CenterOf(Component element) => Neighbours.PixelAreaOf(element.Rect()).Center;

    /// <summary>Whether a click there reaches the element itself, one of its parts or parents, or another part of its control.</summary>
    private static bool IsReachedAt(Component element, Vector2 position)
    {
        if (EventSystem.Raycast(position)?.Transform is not { } hit) return false;
        if (hit.IsChildOf(element.Transform) || element.Transform.IsChildOf(hit)) return true;
        var control = EventSystem.FindHandler<IPointerClickHandler>(element.SceneObject);
        return control is not null && ReferenceEquals(control, EventSystem.FindHandler<IPointerClickHandler>(hit.SceneObject));
    }

    private static IEnumerable<Label> Readable() => SceneManager.FindAll<Label>().Where(label =>
    {
        var isShown = label is { Running: true, Text.Length: > 0, Color.a: > 0, Canvas: not null };
        if (!isShown || !FocusScope.Reaches(label.SceneObject)) return false;

        // What lies outside the window can still be scrolled to, if it's in a list.
        var window = new Rect(0, 0, Screen.Width, Screen.Height);
        return label.GetComponentInParent<ScrollView>() is not null || window.Contains(CenterOf(label));
    });

    private void Tap(Vector2 position, MouseButton button)
    {
        MoveTo(position);
        Mouse.Press(button);
        host.Step();
        Mouse.Release(button);
        host.Step();
    }
}
