using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Draws the collider of an invisible block in the level editor, as an outline with a translucent fill.</summary>
public sealed class RenderColliderFragment : EditorBlockFragment
{
    private const float Width = 0.04f;
    private const int Segments = 32;

    /// <summary>The default colour: blue, which stands out against the nearly white floors.</summary>
    public static readonly Color Plain = Color.Rgb(0x2F6BFF);

    public Color lineColor = Plain;

    /// <summary>The collider to draw. If null, uses the sphere or box collider of this object.</summary>
    public Collider? volume;

    [Stored] private SceneObject? drawing;

    /// <summary>Creates the drawing. This fragment has no attributes of its own, so it returns no keys.</summary>
    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        DestroyNow(drawing);
        var collider = volume ?? (Collider?)GetComponent<SphereCollider>() ?? GetComponent<BoxCollider>();
        if (collider is not (BoxCollider or SphereCollider)) return [];

        drawing = new SceneObject("Outline", collider.Transform);
        drawing.AddComponent<EditorGraphic>();
        if (collider is BoxCollider box) DrawBox(box.Center, box.Size / 2);
        if (collider is SphereCollider sphere) DrawSphereAsCylinder(sphere.Radius);
        return [];
    }

    private void DrawBox(Vector3 center, Vector3 half)
    {
        Vector3[] bottom = [new(-1, -1, -1), new(1, -1, -1), new(1, -1, 1), new(-1, -1, 1)];
        DrawPrism(Array.ConvertAll(bottom, corner => center + corner.Multiply(half)), half.y * 2, verticalEdgeInterval: 1);
        Fill(new WireMeshRenderer().CreateBoundsFilled(center, half, lineColor, Width, linePrefab: null!));
    }

    /// <summary>Draws a sphere collider as a cylinder of the same radius, because a sphere has no edges to outline.</summary>
    private void DrawSphereAsCylinder(float radius)
    {
        var circle = new Vector3[Segments];
        for (var i = 0; i < Segments; i++) circle[i] = Quaternion.AngleAxis(360f * i / Segments, Vector3.Up) * Vector3.Forward * radius;
        DrawPrism(circle, height: 1, verticalEdgeInterval: Segments / 4);
        Fill(WireMeshRenderer.CreateCylinderSides(height: 1, radius, lineColor, Segments));
    }

    /// <summary>Draws the edges of an upright prism. The width of the lines doesn't depend on the block's scale.</summary>
    /// <param name="verticalEdgeInterval">Draws a vertical edge at every nth corner.</param>
    private void DrawPrism(Vector3[] bottom, float height, int verticalEdgeInterval)
    {
        var outline = new SceneObject("Bounding Box", drawing!.Transform).Transform;
        for (var i = 0; i < bottom.Length; i++)
        {
            var from = bottom[i];
            var to = bottom[(i + 1) % bottom.Length];
            var up = Vector3.Up * height;
            DrawEdge(outline, from, to);
            DrawEdge(outline, from + up, to + up);
            if (i % verticalEdgeInterval == 0) DrawEdge(outline, from, from + up);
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
