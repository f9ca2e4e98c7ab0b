using Rollendra.Engine.Editing;
using Rollendra.Game.Blocks;
using Rollendra.Game.Editor;

namespace Rollendra.Game.Inspector;

/// <summary>Shows a block's curve in the level. Its points and handles are objects that can be dragged with the gizmos.</summary>
public sealed class CurveInGameEditor : Component, IBuilderOnly
{
    private const int Resolution = 30;

    /// <summary>Both colours stand out against pale tiles. The gradient between them shows the direction of the curve.</summary>
    private static readonly ColorGradient lineColor = new(Color.Rgb(0xFF0066), Color.Rgb(0x8A2BFF));

    private DrawBezierCurve drawBezierCurve = null!;
    private BezierCurve curve = new([]);
    private object? attribute;

    /// <summary>Passes a new copy of the curve each time, which the listener may keep.</summary>
    public event Action<BezierCurve>? OnValueChanged;

    /// <summary>Only affects points that are made after it's set.</summary>
    public bool ShowHandles { get; set; } = true;

    public List<BezierPointGizmo> Points => [.. Transform.Children().Select(child => child.GetComponent<BezierPointGizmo>()!)];

    public bool CanRemove => Transform.ChildCount > BezierCurve.MinPoints;

    public bool Close
    {
        get => curve.close;
        set
        {
            curve.close = value;
            TriggerCurveUpdate();
        }
    }

    /// <param name="attribute">Identifies the curve among those of the block.</param>
    public static CurveInGameEditor Create(SceneObject block, object? attribute)
    {
        var editor = new SceneObject("Curve Editor", block.Transform).AddComponent<CurveInGameEditor>();
        editor.attribute = attribute;
        editor.SceneObject.AddComponent<EditorGraphic>();
        editor.drawBezierCurve = editor.SceneObject.AddComponent<DrawBezierCurve>();
        editor.drawBezierCurve.Width = 5;
        editor.drawBezierCurve.Color = lineColor;
        return editor;
    }

    /// <summary>Returns the editor that is open for this curve of the block, or null.</summary>
    public static CurveInGameEditor? Find(SceneObject block, object? attribute) => block.Transform.Children()
        .Select(child => child.GetComponent<CurveInGameEditor>())
        .FirstOrDefault(editor => editor is not null && ReferenceEquals(editor.attribute, attribute));

    public void Enter(BezierCurve edited)
    {
        BindCurve(edited);
        ShowPaths(false);
    }

    public void BindCurve(BezierCurve edited)
    {
        PlacePoints(edited);
        TriggerCurveUpdate();
    }

    /// <summary>Shows a curve that was changed elsewhere, without raising an event.</summary>
    public void Follow(BezierCurve changed)
    {
        if (changed != curve) PlacePoints(changed.Copy());
    }

    public void Exit()
    {
        DestroyNow(SceneObject);
        ClearSelection();
    }

    /// <summary>Adds a point at the end. The curve includes it after the next <see cref="TriggerCurveUpdate"/>.</summary>
    public BezierPointGizmo CreatePoint(BezierPoint point)
    {
        var gizmo = BezierPointGizmo.Create(Transform, point, ShowHandles);
        gizmo.OnValueChanged += _ => TriggerCurveUpdate();
        gizmo.GetComponent<GameObjectEditorHandler>()!.OnDelete = () => Remove(gizmo);
        return gizmo;
    }

    /// <summary>Does nothing if the curve has only two points.</summary>
    public void Remove(BezierPointGizmo gizmo)
    {
        if (!CanRemove) return;
        DestroyNow(gizmo.SceneObject);
        TriggerCurveUpdate();
        ClearSelection();
    }

    public void Reverse()
    {
        foreach (var point in Points)
        {
            // Moving one point after the other to the front reverses their order.
            point.Transform.SiblingIndex = 0;
            point.SwapHandles();
        }

        TriggerCurveUpdate();
    }

    public void TriggerCurveUpdate()
    {
        curve.Points = [.. Points.Select(gizmo => gizmo.Point)];
        drawBezierCurve.Path = curve.Outline(Resolution);
        OnValueChanged?.Invoke(curve.Copy());
    }

    /// <summary>Shows all paths again once no curve editor is left, even if this one ends because its block was deleted.</summary>
    protected override void OnDestroy()
    {
        var open = BuilderManager.Instance?.GetComponentsInChildren<CurveInGameEditor>() ?? [];
        ShowPaths(open.All(other => ReferenceEquals(other, this)));
    }

    private static void ClearSelection() => BuilderManager.Instance?.SelectedPrefab.Value = null;

    private static void ShowPaths(bool shown)
    {
        foreach (var path in BuilderManager.Instance?.GetComponentsInChildren<BuilderRenderPath>(includeInactive: true) ?? [])
            if (path.line.IsAlive) path.line.Active = shown;
    }

    private void PlacePoints(BezierCurve edited)
    {
        curve = edited;
        Transform.DestroyChildren(immediate: true);
        foreach (var point in curve.Points) CreatePoint(point);
        drawBezierCurve.Path = curve.Outline(Resolution);
    }
}
