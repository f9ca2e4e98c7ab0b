using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;

namespace Rollendra.Engine.Editing;

/// <summary>
/// The tools of an editor's view: the selection of one object, the gizmos that drag it, the camera, and undo for drags. While disabled,
/// they show nothing and ignore the pointer.
/// </summary>
public sealed class EditorTools : Component
{
    /// <summary>Sorting order of the tools' canvas. It puts the canvas below all others that lie over the view.</summary>
    private const int CanvasOrder = -1000;

    private readonly Gizmo[] gizmos = [new TranslationGizmo(), new RotationGizmo(), new ScaleGizmo(), new VolumeGizmo()];
    private readonly DragHistory history = new();
    private SceneObject surface = null!;
    private Drag? drag;

    /// <summary>Raised by a right click in the view, with its position in the window. Not raised after a drag.</summary>
    public event Action<Vector2>? SecondaryClicked;

    public EditorCamera Camera { get; private set; } = null!;

    /// <summary>Null if nothing is selected or the selected object was destroyed.</summary>
    public SceneObject? Selected
    {
        get => field is { IsAlive: true } ? field : null;
        private set
        {
            field = value;
            foreach (var gizmo in gizmos) gizmo.Target = value?.Transform;
        }
    }

    public GizmoKind ActiveGizmo
    {
        get;
        set
        {
            if (field == value) return;
            EndDrag();
            field = value;
        }
    }

    public bool IsDragging => drag is not null;

    /// <summary>Null if nothing is selected, or if the selected object is inactive.</summary>
    internal Gizmo? ShownGizmo => Selected is { ActiveInHierarchy: true } ? Gizmo(ActiveGizmo) : null;

    /// <summary>Makes the tools on a new object, with their camera and the canvas on which they draw.</summary>
    public static EditorTools Create(string name)
    {
        // OnEnable uses the surface, which is created further below.
        using var hold = Waking.DeferAwake();
        var tools = new SceneObject(name).AddComponent<EditorTools>();
        tools.Camera = EditorCamera.Create(tools.Transform);

        var canvas = Canvas.Create("Editor Overlay", CanvasOrder, tools.Transform);
        canvas.Mode = CanvasMode.Viewport;
        canvas.Camera = tools.Camera.Camera;
        tools.surface = SceneObject.WithRect("View", canvas.Transform);
        ((RectTransform)tools.surface.Transform).Stretch();
        var pointers = tools.surface.AddComponent<ViewPointers>();
        pointers.Tools = tools;
        tools.surface.AddComponent<Overlay>().Pointers = pointers;
        return tools;
    }

    public Gizmo Gizmo(GizmoKind kind) => gizmos[(int)kind];

    /// <summary>Does nothing if the object is already selected. Selection listeners may call this method from their callbacks.</summary>
    public void Select(SceneObject? item)
    {
        if (item is { IsAlive: false }) item = null;
        if (ReferenceEquals(item, Selected)) return;

        EndDrag();
        var oldSelection = Selected;
        Selected = null;
        oldSelection?.GetComponent<ISelectionListener>()?.OnDeselected();

        // OnDeselected may have destroyed the item or selected another object.
        if (item is not { IsAlive: true } || Selected is not null) return;

        Selected = item;
        item.GetComponent<ISelectionListener>()?.OnSelected();
    }

    public void Clear() => Select(null);

    public void FocusSelection()
    {
        if (Selected is { } item) Camera.Focus(item);
    }

    public void Undo()
    {
        if (!IsDragging && history.Undo() is { } entry) Restore(entry, entry.Before);
    }

    public void Redo()
    {
        if (!IsDragging && history.Redo() is { } entry) Restore(entry, entry.After);
    }

    public void ClearHistory()
    {
        EndDrag();
        history.Clear();
    }

    /// <summary>Where in the window each handle of the active gizmo can be grabbed, by names such as "X", "XZ", "-Y" and "All".</summary>
    public Dictionary<string, Vector2> HandlePositions() =>
        ShownGizmo?.Handles(Camera.View).ToDictionary(handle => handle.Name, handle => handle.Grip) ?? [];

    /// <summary>The handle that a press would grab. Another object's dot takes precedence over shafts, rings and planes.</summary>
    internal Handle? HandleAt(Vector2 pointer)
    {
        var view = Camera.View;
        var handle = ShownGizmo?.HandleAt(view, pointer);
        if (handle is { IsKnob: false } && Picker.PickPoint(view, pointer) is { } dot && dot != Selected) return null;
        return handle;
    }

    internal bool BeginDrag(Vector2 pointer)
    {
        EndDrag();
        if (HandleAt(pointer) is not { } handle || Selected is not { Transform: var target }) return false;

        var start = LocalPose.Of(target);
        Gizmo(ActiveGizmo).Begin(handle, Camera.View, pointer);
        drag = new Drag(target, start) { Last = start };
        return true;
    }

    internal void DragTo(Vector2 pointer)
    {
        // Done twice, because the object may have changed its shape in response to the first change.
        for (var pass = 0; pass < 2; pass++)
        {
            if (drag is not { Target.IsAlive: true }) return;
            if (Gizmo(ActiveGizmo).DragTo(Camera.View, pointer) is not { } pose || pose.IsCloseTo(drag.Last)) return;

            drag.Last = pose;
            ApplyPose(drag.Target, pose, ActiveGizmo);
        }
    }

    internal void EndDrag()
    {
        if (drag is not { } ended) return;

        drag = null;
        Gizmo(ActiveGizmo).End();
        if (!ended.Target.IsAlive || ended.Last.IsCloseTo(ended.Start)) return;
        history.Add(new DragHistory.Entry(ended.Target, ended.Target.Parent, ActiveGizmo, ended.Start, LocalPose.Of(ended.Target)));
    }

    internal void Click(Vector2 pointer) => Select(Picker.Pick(Camera.View, pointer, Selected));

    /// <summary>
    /// Called when a handle was clicked but not dragged: selects the dot below the handle. Most curves begin at their block's origin, where
    /// the handle in the middle of the gizmo covers their first dot.
    /// </summary>
    internal void ClickThroughHandle(Vector2 pointer)
    {
        if (Selected?.GetComponent<OverlayPoint>() is null && Picker.PickPoint(Camera.View, pointer) is { } dot) Select(dot);
    }

    internal void ClickSecondary(Vector2 pointer) => SecondaryClicked?.Invoke(pointer);

    protected override void OnEnable() => surface.Active = true;

    protected override void OnDisable()
    {
        EndDrag();
        surface.Active = false;
    }

    protected override void Update()
    {
        if (drag is { Target.IsAlive: false }) EndDrag();
    }

    private void Restore(DragHistory.Entry entry, LocalPose pose)
    {
        Select(entry.Target.SceneObject);
        ApplyPose(entry.Target, pose, entry.Kind);
    }

    private static void ApplyPose(Transform target, LocalPose pose, GizmoKind kind)
    {
        pose.ApplyTo(target, kind);
        target.GetComponent<ISelectionListener>()?.OnAlteredByTransformGizmo(kind);
    }

    private sealed record Drag(Transform Target, LocalPose Start)
    {
        /// <summary>The pose that the gizmo asked for last. The listener may have changed the object's pose since.</summary>
        public LocalPose Last { get; set; }
    }
}
