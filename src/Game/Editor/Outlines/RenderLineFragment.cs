using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>An arrow that shows in the level editor which way a block acts. It follows the block, but always keeps its size.</summary>
public class RenderLineFragment : EditorBlockFragment
{
    private const float HeadLength = 0.45f;
    private const float HeadWidth = 0.4f;

    /// <summary>Where the arrow begins, in the block's own space.</summary>
    public Vector3 start;

    /// <summary>From the start to the arrow's tip.</summary>
    public Vector3 direction = Vector3.Forward;
    public float lineWidth = 0.1f;
    public Color lineColor = Color.White;

    [Stored] private LineRenderer? line;
    [Stored] private LineRenderer? head;

    protected virtual Vector3 Direction => direction;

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

        // In local space, the arrow moves together with the block. Otherwise it would follow a frame later, too late for a picture.
        newLine.InLocalSpace = true;
        newLine.StartWidth = startWidth;
        newLine.EndWidth = endWidth;
        newLine.Color = lineColor;
        newLine.ShadowCasting = ShadowCastingMode.Off;
        return newLine;
    }

    protected override void AfterUpdate() => UpdatePoints();

    /// <summary>Draws the shaft from the block to the neck, and the head from there to the tip.</summary>
    private void UpdatePoints()
    {
        if (line is not { IsAlive: true } || head is null) return;

        // Calculated in world space, where the block's scale doesn't stretch the arrow.
        var from = Transform.TransformPoint(start);
        var arrow = Transform.Rotation * Direction;
        var neck = from + arrow.Normalized * MathF.Max(arrow.Length - HeadLength, 0);
        var tip = from + arrow;
        line.Points[0] = start;
        line.Points[1] = head.Points[0] = Transform.InverseTransformPoint(neck);
        head.Points[1] = Transform.InverseTransformPoint(tip);
    }

    protected override void OnDestroy() => DestroyLater(line?.SceneObject);
}
