using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Draws an arrow on a block in the level editor, such as the direction of a force. Not affected by the block's scale.</summary>
public class RenderLineFragment : EditorBlockFragment
{
    private const float HeadLength = 0.45f;
    private const float HeadWidth = 0.4f;

    /// <summary>Start of the arrow, in the block's local space.</summary>
    public Vector3 start;

    /// <summary>Vector from the start to the tip of the arrow. Rotated with the block, but not scaled.</summary>
    public Vector3 direction = Vector3.Forward;
    public float lineWidth = 0.1f;
    public Color lineColor = Color.White;

    [Stored] private LineRenderer? line;
    [Stored] private LineRenderer? head;

    protected virtual Vector3 Direction => direction;

    /// <summary>Creates the arrow. This fragment has no attributes of its own, so it returns no keys.</summary>
    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        DestroyNow(line?.SceneObject);
        line = MakeLine(Transform, lineWidth, lineWidth);
        line.SceneObject.AddComponent<EditorGraphic>();
        head = MakeLine(line.Transform, HeadWidth, 0);
        UpdatePoints();
        return [];
    }

    private LineRenderer MakeLine(Transform parent, float startWidth, float endWidth)
    {
        var newLine = new SceneObject("Line", parent).AddComponent<LineRenderer>();
        newLine.Points = new Vector3[2];

        // In local space, the arrow moves with the block immediately. In world space, it would be one frame late, and wrong in thumbnails.
        newLine.InLocalSpace = true;
        newLine.StartWidth = startWidth;
        newLine.EndWidth = endWidth;
        newLine.Color = lineColor;
        newLine.ShadowCasting = ShadowCastingMode.Off;
        return newLine;
    }

    protected override void AfterUpdate() => UpdatePoints();

    /// <summary>Updates both parts of the arrow: the shaft, and the head between the end of the shaft and the tip.</summary>
    private void UpdatePoints()
    {
        if (line is not { IsAlive: true } || head is null) return;

        // Calculate the points in world space, so that the block's scale doesn't stretch the arrow. Then convert them to local space.
        var from = Transform.TransformPoint(start);
        var arrow = Transform.Rotation * Direction;
        var shaftEnd = from + arrow.Normalized * MathF.Max(arrow.Length - HeadLength, 0);
        var tip = from + arrow;
        line.Points[0] = start;
        line.Points[1] = head.Points[0] = Transform.InverseTransformPoint(shaftEnd);
        head.Points[1] = Transform.InverseTransformPoint(tip);
    }

    protected override void OnDestroy() => DestroyLater(line?.SceneObject);
}
