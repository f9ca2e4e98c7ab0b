using System.Runtime.InteropServices;
using Rollendra.Engine.Ui;
using Rollendra.Game.Ui;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Scripting;

/// <summary>A link as a rounded line that follows its two ends. A double click on its middle asks to remove it.</summary>
public sealed class ConnectionLineUi : Component, IPointerClickHandler
{
    private const float Radius = 25;
    private const int Segments = 32;

    /// <summary>Ends the search for a straight line if there is none, because both ends are at the same place.</summary>
    private const int MaxSteps = 1000;
    private const float DataThickness = 6;
    private const float RunThickness = 10;
    private const float DarkEdge = 6;
    private const float ClickMargin = 10;

    public Transform? TargetFrom;
    public Transform? TargetTo;

    /// <summary>If false, the line leaves <see cref="TargetTo"/> to the right, and enters <see cref="TargetFrom"/> from the left.</summary>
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

    /// <summary>The straight part between the two bends.</summary>
    public RectTransform Middle => raycast;

    public static ConnectionLineUi Create(bool isRun, bool takesClicks)
    {
        using var hold = Waking.HoldBack();
        var line = Element<ConnectionLineUi>().At(Corner.Center, 0, 0, 0, 0);
        line.Build(isRun);
        foreach (var part in line.SceneObject.GetComponentsInChildren<Graphic>(includeInactive: true)) part.RaycastTarget = false;
        line.label.RaycastTarget = takesClicks;
        line.raycast.SceneObject.Active = takesClicks;
        line.raycast.GetComponent<Shape>()!.RaycastTarget = true;
        return line;
    }

    /// <summary>The line leaves to the right and arrives from the left. Both bends grow until a straight line can join them.</summary>
    public static List<Vector2> CreateCurved(Vector2 from, Vector2 to, float radius, int segments)
    {
        // Short lines get smaller bends.
        var bendRadius = MathF.Min((to - from).Length / 5, radius);
        var verticalSign = to.y >= from.y ? 1 : -1;
        List<Vector2> firstBend = [from];
        List<Vector2> lastBend = [to];
        var wasOnRight = false;
        for (var i = 0; i < MaxSteps; i++)
        {
            // The line first runs to the right for one radius, and then along a circle. The last bend is the same, turned by 180 degrees.
            var (sin, cos) = MathF.SinCos(float.DegreesToRadians(i * 360f / segments));
            var offset = new Vector2(bendRadius + bendRadius * sin, verticalSign * (bendRadius - bendRadius * cos));

            // The first bend points at the last one when that one moves from one side of its direction to the other.
            var direction = from + offset - firstBend[^1];
            var fromLastBend = from + offset - lastBend[^1];
            var isOnRight = direction.x * fromLastBend.y - direction.y * fromLastBend.x > 0;
            if (i == 0) wasOnRight = isOnRight;
            else if (isOnRight != wasOnRight) break;
            firstBend.Add(from + offset);
            lastBend.Add(to - offset);
        }

        lastBend.Reverse();
        return [.. firstBend, .. lastBend];
    }

    public void OnPointerClick(PointerEvent pointer)
    {
        if (pointer.ClickCount == 2) OnDelete?.Invoke();
    }

    /// <summary>Draws the line anew when one of its ends has moved.</summary>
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

    /// <summary>Makes the line with its dark edge, a socket at both ends, and a label on its middle.</summary>
    private void Build(bool isRun)
    {
        SceneObject.AddComponent<Sticker>();
        var thickness = isRun ? RunThickness : DataThickness;
        this.Holds(
            edge = MakeStroke(Style.Work0, thickness + DarkEdge),
            lineRenderer = MakeStroke(Color.White, thickness),
            fromSocket = SocketMark.Create(isRun, collar: false),
            toSocket = SocketMark.Create(isRun, collar: false),
            raycast = Box(Color.Clear).At(Corner.Center, 0, 0, 0, 0).Rect,
            label = Box(Color.White, Style.FieldRadius).At(Corner.Center, 0, 0, 0, 0).Hidden().Holds(
                labelText = Text("", Style.WorkLabel, align: TextAlign.Center).WithoutMarkup().Fill()));
    }

    /// <summary>Adds up local positions. Window coordinates would be rounded, and the ends would move when the graph is panned.</summary>
    private Vector2 LocalPositionOf(Transform target)
    {
        var position = -Transform.LocalPosition;
        for (var ancestor = target; ancestor is not null && ancestor != Transform.Parent; ancestor = ancestor.Parent)
            position += ancestor.LocalPosition;
        return position;
    }

    /// <summary>Draws the line through these points. Its label and the area for clicks lie on the straight part.</summary>
    private void Reshape(List<Vector2> points)
    {
        edge.SetPoints(CollectionsMarshal.AsSpan(points));
        lineRenderer.SetPoints(CollectionsMarshal.AsSpan(points));

        // Both bends have the same number of points, so the straight part lies between the two middle ones.
        var straightStart = points[points.Count / 2 - 1];
        var straight = points[points.Count / 2] - straightStart;
        label.Rect.AnchoredPosition = straightStart + straight / 2;
        raycast.AnchoredPosition = straightStart + straight / 2;
        raycast.SizeDelta = new Vector2(straight.Length, lineRenderer.Thickness + ClickMargin);
        raycast.LocalRotation = Quaternion.Euler(0, 0, float.RadiansToDegrees(MathF.Atan2(straight.y, straight.x)));
    }
}
