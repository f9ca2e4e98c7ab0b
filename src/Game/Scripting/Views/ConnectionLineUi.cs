using System.Runtime.InteropServices;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>Draws a link between two sockets as a curved line. A double click on the middle of the line requests its deletion.</summary>
public sealed class ConnectionLineUi : Component, IPointerClickHandler
{
    private const float Radius = 25;
    private const int Segments = 32;

    /// <summary>Maximum number of points of a bend. Only reached if both ends are at the same position.</summary>
    private const int MaxBendPoints = 1000;
    private const float DataThickness = 6;
    private const float RunThickness = 10;
    private const float DarkEdge = 6;
    private const float ClickMargin = 10;

    public Transform? TargetFrom;
    public Transform? TargetTo;

    /// <summary>False if the line was dragged from an input. The curve then starts at <see cref="TargetTo"/>.</summary>
    public bool LeftToRight = true;

    private Polyline edge = null!;
    private Polyline lineRenderer = null!;
    private SocketMark fromSocket = null!;
    private SocketMark toSocket = null!;
    private Shape label = null!;
    private Label labelText = null!;
    private RectTransform raycast = null!;
    private bool isShaped;

    public event Action? OnDelete;

    public Color BackgroundColor
    {
        get => lineRenderer.Color;
        set
        {
            foreach (var part in (Graphic[])[lineRenderer, fromSocket, toSocket, label]) part.Color = value;
        }
    }

    public Color ForegroundColor
    {
        set => labelText.Color = value;
    }

    public string? Label
    {
        set
        {
            labelText.Text = value ?? "";
            label.SceneObject.Active = value is not null;
            label.Rect.SizeDelta = new Vector2(labelText.PreferredWidth + Space.Medium, labelText.PreferredHeight + Space.Small);
        }
    }

    /// <summary>The clickable, straight part between the two bends.</summary>
    public RectTransform Middle => raycast;

    public static ConnectionLineUi Create(bool isRun, bool takesClicks)
    {
        // Awake() is called when the line is complete.
        using var hold = Waking.DeferAwake();
        var line = Element<ConnectionLineUi>().At(Corner.Center, 0, 0, 0, 0);
        line.Build(isRun);

        // Only the label and the invisible area around the straight part receive clicks.
        foreach (var part in line.SceneObject.GetComponentsInChildren<Graphic>(includeInactive: true)) part.RaycastTarget = false;
        line.label.RaycastTarget = takesClicks;
        line.raycast.SceneObject.Active = takesClicks;
        line.raycast.GetComponent<Shape>()!.RaycastTarget = true;
        return line;
    }

    /// <summary>
    /// Returns the points of a line that leaves to the right and arrives from the left. It has an arc at each end, and is straight between
    /// them.
    /// </summary>
    /// <param name="segments">Number of points of a full circle.</param>
    public static List<Vector2> CreateCurved(Vector2 from, Vector2 to, float radius, int segments)
    {
        // Each arc takes up to two radii. On short lines, a fifth of the length is small enough for both arcs to fit between the ends.
        var arcRadius = MathF.Min((to - from).Length / 5, radius);
        var verticalSign = to.y >= from.y ? 1 : -1;
        List<Vector2> startArc = [from];
        List<Vector2> endArc = [to];
        var startedOnRight = false;

        // Extend both arcs until the start arc points at the end arc. Both have the same shape, rotated by 180 degrees.
        for (var i = 0; i < MaxBendPoints; i++)
        {
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(i * 360f / segments));

            // The arcs begin one radius away from the ends of the line.
            var offset = new Vector2(arcRadius + arcRadius * sin, verticalSign * (arcRadius - arcRadius * cos));

            // The sign of the cross product tells on which side of the start arc's tangent the end arc lies. When it changes, the tangent
            // has just passed the end arc.
            var tangent = from + offset - startArc[^1];
            var fromEndArc = from + offset - endArc[^1];
            var isOnRight = tangent.x * fromEndArc.y - tangent.y * fromEndArc.x > 0;
            if (i == 0) startedOnRight = isOnRight;
            else if (isOnRight != startedOnRight) break;
            startArc.Add(from + offset);
            endArc.Add(to - offset);
        }

        endArc.Reverse();
        return [.. startArc, .. endArc];
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.ClickCount == 2) OnDelete?.Invoke();
    }

    /// <summary>Updates the line if one of its ends has moved.</summary>
    protected override void AfterUpdate()
    {
        if (TargetFrom is not { IsAlive: true } || TargetTo is not { IsAlive: true }) return;
        var from = LocalPositionOf(TargetFrom);
        var to = LocalPositionOf(TargetTo);
        var hasMoved = from != fromSocket.Rect.AnchoredPosition || to != toSocket.Rect.AnchoredPosition;
        if (isShaped && !hasMoved) return;
        isShaped = true;
        fromSocket.Rect.AnchoredPosition = from;
        toSocket.Rect.AnchoredPosition = to;
        Reshape(LeftToRight ? CreateCurved(from, to, Radius, Segments) : CreateCurved(to, from, Radius, Segments));
    }

    private static Polyline MakeStroke(Color color, float thickness)
    {
        var stroke = Element<Polyline>().At(Corner.Center, 0, 0, 0, 0);
        stroke.Color = color;
        stroke.Thickness = thickness;
        return stroke;
    }

    /// <summary>Creates the line with its dark edge, a symbol at both ends, and a label in the middle.</summary>
    private void Build(bool isRun)
    {
        // Caches the drawn line, so that it isn't painted again while the graph is panned.
        SceneObject.AddComponent<Sticker>();

        var thickness = isRun ? RunThickness : DataThickness;
        edge = MakeStroke(Style.Editor0, thickness + DarkEdge);
        lineRenderer = MakeStroke(Color.White, thickness);
        fromSocket = SocketMark.Create(isRun, collar: false);
        toSocket = SocketMark.Create(isRun, collar: false);

        // The invisible area that receives clicks.
        raycast = Box(Color.Clear).At(Corner.Center, 0, 0, 0, 0).Rect;

        label = Box(Color.White, Style.FieldRadius).At(Corner.Center, 0, 0, 0, 0).Hidden();
        labelText = Text("", Style.EditorLabel, align: TextAlign.Center).WithoutMarkup().Fill();
        label.Holds(labelText);
        this.Holds(edge, lineRenderer, fromSocket, toSocket, raycast, label);
    }

    /// <summary>
    /// Returns the position of a socket relative to the line. Adds up local positions, because world positions have rounding errors that
    /// change while the graph is panned.
    /// </summary>
    private Vector2 LocalPositionOf(Transform target)
    {
        var position = -Transform.LocalPosition;
        for (var ancestor = target; ancestor is not null && ancestor != Transform.Parent; ancestor = ancestor.Parent)
            position += ancestor.LocalPosition;
        return position;
    }

    /// <summary>Draws the line through these points. Moves the label and the clickable area to the straight part.</summary>
    private void Reshape(List<Vector2> points)
    {
        edge.SetPoints(CollectionsMarshal.AsSpan(points));
        lineRenderer.SetPoints(CollectionsMarshal.AsSpan(points));

        // Both arcs have the same number of points, so the straight part is between the two middle points.
        var straightStart = points[points.Count / 2 - 1];
        var straight = points[points.Count / 2] - straightStart;
        label.Rect.AnchoredPosition = straightStart + straight / 2;
        raycast.AnchoredPosition = straightStart + straight / 2;
        raycast.SizeDelta = new Vector2(straight.Length, lineRenderer.Thickness + ClickMargin);
        raycast.LocalRotation = Quaternion.Euler(0, 0, float.RadiansToDegrees(MathF.Atan2(straight.y, straight.x)));
    }
}
