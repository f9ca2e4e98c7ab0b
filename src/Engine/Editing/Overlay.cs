using Rollendra.Engine.Maths;
using Rollendra.Engine.Scene;
using Rollendra.Engine.Ui;

namespace Rollendra.Engine.Editing;

/// <summary>
/// Paints what lies over the editor's view: the box round the selection, lines, dots and the gizmo. It is alone on its canvas, and so is
/// painted anew with each picture of the world.
/// </summary>
internal sealed class Overlay : Graphic
{
    private const float BoxWidth = 3;

    public ViewPointers Pointers { get; set; } = null!;

    protected internal override void Paint(Painter painter, Vector2 size)
    {
        var tools = Pointers.Tools;
        var area = Canvas!.PixelRect;
        var pen = new OverlayPen(painter, tools.Camera.View, new Vector2(area.XMin, area.YMax));
        if (tools.Selected is { ActiveInHierarchy: true } selected) DrawBox(pen, selected);
        foreach (var mark in OverlayMark.All.OrderBy(mark => mark is OverlayPoint)) mark.Draw(pen);
        tools.Shown?.Draw(pen, !tools.IsDragging && Pointers.Hover is { } pointer ? tools.HandleAt(pointer) : null);
    }

    private static void DrawBox(OverlayPen pen, SceneObject item)
    {
        if (ObjectBox.Measure(item) is not { } box) return;

        Span<Vector3> ends = stackalloc Vector3[24];
        var count = 0;
        for (var corner = 0; corner < 8; corner++)
        {
            for (var bit = 1; bit < 8; bit *= 2)
            {
                if ((corner & bit) != 0) continue;
                ends[count++] = item.Transform.TransformPoint(ObjectBox.Corner(box, corner));
                ends[count++] = item.Transform.TransformPoint(ObjectBox.Corner(box, corner | bit));
            }
        }

        pen.Lines(ends, Gizmo.Yellow, BoxWidth);
    }
}
