using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Draws the overlay of the editor's view: the box round the selection, lines, dots and the gizmo. It must be alone on its canvas: a
/// canvas with more elements would be cached, while this one is painted in every frame.
/// </summary>
internal sealed class Overlay : Graphic
{
    private const float BoxWidth = 3;

    /// <summary>For the edges at the back of the box.</summary>
    private const float FarOpacity = 0.45f;

    public ViewPointers Pointers { get; set; } = null!;

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        var tools = Pointers.Tools;
        var area = Canvas!.PixelRect;
        var pen = new OverlayPen(painter, tools.Camera.View, new Vector2(area.XMin, area.YMax));
        if (tools.Selected is { ActiveInHierarchy: true } selected) DrawBox(pen, selected);

        // Points come last, so that they are drawn over the lines.
        foreach (var mark in OverlayMark.All.OrderBy(mark => mark is OverlayPoint)) mark.Draw(pen);
        if (tools.ShownGizmo is not { } gizmo) return;

        var hovered = !tools.IsDragging && Pointers.Hover is { } pointer ? tools.HandleAt(pointer) : null;
        gizmo.Draw(pen, hovered);
    }

    /// <summary>Draws the edges of the selection's box, those at the back fainter.</summary>
    private static void DrawBox(OverlayPen pen, SceneObject item)
    {
        if (ObjectBox.Measure(item) is not { } box) return;

        // Each bit of a corner's index stands for an axis, and is set at the high end of that axis (see ObjectBox.Corner). Three edges meet
        // at each corner. To get each edge only once, start it at the corner at the low end of its axis.
        var near = new List<Vector3>();
        var far = new List<Vector3>();
        for (var corner = 0; corner < 8; corner++)
        {
            for (var axis = 0; axis < 3; axis++)
            {
                if (IsAtHighEnd(corner, axis)) continue;
                var highCorner = corner | 1 << axis;

                // An edge along x lies between a y face and a z face. It is at the front if at least one of them is visible.
                var isNear = IsFaceVisible(corner, (axis + 1) % 3) || IsFaceVisible(corner, (axis + 2) % 3);
                var edges = isNear ? near : far;
                edges.AddRange(Corner(corner), Corner(highCorner));
            }
        }

        pen.Lines([.. far], Gizmo.Yellow.WithAlpha(FarOpacity), BoxWidth / 2);
        pen.Lines([.. near], Gizmo.Yellow, BoxWidth);

        Vector3 Corner(int corner) => item.Transform.TransformPoint(ObjectBox.Corner(box, corner));

        static bool IsAtHighEnd(int corner, int axis) => (corner & 1 << axis) != 0;

        // Three faces meet at each corner. This checks the one that is perpendicular to the given axis.
        bool IsFaceVisible(int corner, int axis)
        {
            var outward = item.Transform.TransformVector(new Vector3 { [axis] = IsAtHighEnd(corner, axis) ? 1 : -1 });
            return Vector3.Dot(outward, pen.View.SightOf(Corner(corner))) < 0;
        }
    }
}
