using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// While this component is enabled, nothing on the canvases below its own can be clicked, selected or pressed. It takes the focus from
/// them, and gives it back when it ends.
/// </summary>
public sealed class FocusScope : Component
{
    private static readonly List<FocusScope> all = [];

    /// <summary>Whether the game gets no input from keys and gamepads either. Has to be set before the scope wakes.</summary>
    public bool Modal;

    private Canvas? canvas;
    private SceneObject? before;
    private bool beforeByPointer;

    /// <summary>The topmost scope, or null.</summary>
    public static FocusScope? Top
    {
        get
        {
            FocusScope? top = null;
            foreach (var scope in all)
                if (top is null || !Canvases.Above(top.canvas!, scope.canvas!)) top = scope;
            return top;
        }
    }

    /// <summary>Whether the user can reach an element: it's visible, and no scope covers it.</summary>
    public static bool Reaches(SceneObject element) =>
        element.ActiveInHierarchy && !Canvases.IsHidden(element.Transform, fromPointers: false) && Over(element) is null;

    /// <summary>The lowest of the scopes that cover an element.</summary>
    internal static FocusScope? Over(SceneObject element)
    {
        if (all.Count == 0 || element.GetComponentInParent<Canvas>()?.Root is not { Running: true } ground) return null;
        FocusScope? lowest = null;
        foreach (var scope in all)
        {
            if (!Canvases.Above(scope.canvas!, ground)) continue;
            if (lowest is null || Canvases.Above(lowest.canvas!, scope.canvas!)) lowest = scope;
        }

        return lowest;
    }

    /// <summary>Remembers an element that gets the focus when this scope ends.</summary>
    internal void GiveBackTo(SceneObject? element, bool byPointer)
    {
        before = element;
        beforeByPointer = byPointer;
    }

    protected override void OnEnable()
    {
        canvas = GetComponentInParent<Canvas>()?.Root ?? throw new InvalidOperationException($"[{Name}] lies on no canvas.");
        all.Add(this);
        if (Modal) InputGate.Close();
        if (EventSystem.Selected is not { } selected || Over(selected) is null) return;
        GiveBackTo(selected, EventSystem.SelectedByPointer);
        EventSystem.Select(null);
    }

    protected override void OnDisable()
    {
        if (!all.Remove(this)) return;
        if (Modal) InputGate.Open();
        if (before is { IsAlive: true, ActiveInHierarchy: true }) EventSystem.Select(before, beforeByPointer);
        before = null;
    }
}
