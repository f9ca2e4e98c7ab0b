using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Shows a block's invisible volume in the level editor, as an outline with a translucent fill.</summary>
public sealed class RenderColliderFragment : EditorBlockFragment
{
    private const float Width = 0.04f;
    private const int Segments = 32;

    /// <summary>The default colour, blue, because most floors are nearly white.</summary>
    public static readonly Color Plain = Color.Rgb(0x2F6BFF);

    public Color lineColor = Plain;

    /// <summary>The collider that is shown; if null, the one on the block's own object.</summary>
    public Collider? volume;

    [Stored] private SceneObject? drawing;

    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        DestroyNow(drawing);
        var collider = volume ?? GetComponent<SphereCollider>() as Collider ?? GetComponent<BoxCollider>();
        if (collider is not (BoxCollider or SphereCollider)) return [];

        drawing = new SceneObject("Outline", collider.Transform);
        drawing.AddComponent<EditorGraphic>();
        if (collider is BoxCollider box) DrawBox(box.Center, box.Size / 2);
        if (collider is SphereCollider sphere) DrawCylinder(sphere.Radius);
        return [];
    }

    private void DrawBox(Vector3 center, Vector3 half)
    {
        Vector3[] bottom = [new(-1, -1, -1), new(1, -1, -1), new(1, -1, 1), new(-1, -1, 1)];
        DrawPrism(Array.ConvertAll(bottom, corner => center + corner.Multiply(half)), half.y * 2, postEvery: 1);
        Fill(new WireMeshRenderer().CreateBoundsFilled(center, half, lineColor, Width, linePrefab: null!));
    }

    /// <summary>Stands for a sphere, which has no edges that could be outlined.</summary>
    private void DrawCylinder(float radius)
    {
        var circle = new Vector3[Segments];
        for (var i = 0; i < Segments; i++) circle[i] = Quaternion.AngleAxis(360f * i / Segments, Vector3.Up) * Vector3.Forward * radius;
        DrawPrism(circle, height: 1, postEvery: Segments / 4);
        Fill(WireMeshRenderer.CreateCylinderSides(height: 1, radius, lineColor, Segments));
    }

    /// <summary>Draws the edges of an upright prism, in lines that keep their width however far the block is stretched.</summary>
    /// <param name="postEvery">Draws a vertical edge at every nth corner.</param>
    private void DrawPrism(Vector3[] bottom, float height, int postEvery)
    {
        var outline = new SceneObject("Bounding Box", drawing!.Transform).Transform;
        for (var i = 0; i < bottom.Length; i++)
        {
            var from = bottom[i];
            var to = bottom[(i + 1) % bottom.Length];
            var up = Vector3.Up * height;
            DrawEdge(outline, from, to);
            DrawEdge(outline, from + up, to + up);
            if (i % postEvery == 0) DrawEdge(outline, from, from + up);
        }
    }

    private void DrawEdge(Transform outline, Vector3 from, Vector3 to)
    {
        var line = new SceneObject("Bounding Box", outline).AddComponent<LineRenderer>();
        line.Points = [from, to];
        line.InLocalSpace = true;
        line.RoundEnds = true;
        line.Width = Width;
        line.Color = lineColor;
        line.ShadowCasting = ShadowCastingMode.Off;
    }

    private void Fill(SceneObject fill) => fill.Transform.SetParent(drawing!.Transform, keepWorld: false);
}
