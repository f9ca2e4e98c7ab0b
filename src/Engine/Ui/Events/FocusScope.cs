using Rollendra.Engine.Input;
using Rollendra.Engine.Scene;

namespace Rollendra.Engine.Ui;

/// <summary>
/// While this component is enabled, elements on canvases behind its own can't be clicked or selected. If one of them has the focus, it
/// loses it, and gets it back when this component is disabled.
/// </summary>
public sealed class FocusScope : Component
{
    private static readonly List<FocusScope> all = [];

    /// <summary>If true, the game itself ignores keys and gamepads while this component is enabled. Must be set before that.</summary>
    public bool Modal;

    private Canvas? canvas;

    /// <summary>What gets the focus when the scope ends, and whether that had been selected by a pointer.</summary>
    private SceneObject? nextSelected;
    private bool nextIsByPointer;

    public static FocusScope? Top
    {
        get
        {
            FocusScope? top = null;
            foreach (var scope in all)
                if (top is null || !Canvases.IsAbove(top.canvas!, scope.canvas!)) top = scope;
            return top;
        }
    }

    /// <summary>Whether the user can reach an element: it's visible, and no scope covers it.</summary>
    public static bool Reaches(SceneObject element) =>
        element.ActiveInHierarchy && !Canvases.IsHidden(element.Transform, fromPointers: false) && FindCovering(element) is null;

    /// <summary>The lowest of the scopes that cover an element, or null.</summary>
    internal static FocusScope? FindCovering(SceneObject element)
    {
        if (all.Count == 0 || element.GetComponentInParent<Canvas>()?.Root is not { Running: true } elementCanvas) return null;
        FocusScope? lowest = null;
        foreach (var scope in all)
        {
            if (!Canvases.IsAbove(scope.canvas!, elementCanvas)) continue;
            if (lowest is null || Canvases.IsAbove(lowest.canvas!, scope.canvas!)) lowest = scope;
        }

        return lowest;
    }

    /// <summary>Remembers an element that gets the focus when this scope ends.</summary>
    internal void RememberFocus(SceneObject? element, bool byPointer)
    {
        nextSelected = element;
        nextIsByPointer = byPointer;
    }

    protected override void OnEnable()
    {
        canvas = GetComponentInParent<Canvas>()?.Root ?? throw new InvalidOperationException($"[{Name}] lies on no canvas.");
        all.Add(this);
        if (Modal) InputGate.Close();
        if (EventSystem.Selected is not { } selected || FindCovering(selected) is null) return;
        RememberFocus(selected, EventSystem.SelectedByPointer);
        EventSystem.Select(null);
    }

    protected override void OnDisable()
    {
        if (!all.Remove(this)) return;
        if (Modal) InputGate.Open();
        if (nextSelected is { IsAlive: true, ActiveInHierarchy: true }) EventSystem.Select(nextSelected, nextIsByPointer);
        nextSelected = null;
    }
}
