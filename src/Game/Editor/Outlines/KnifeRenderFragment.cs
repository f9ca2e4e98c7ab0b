using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>Draws the path of a knife and its control points in the level editor.</summary>
public sealed class KnifeRenderFragment : EditorBlockFragment
{
    private const float Width = 0.1f;

    private static readonly Color pathColor = new(1, 235 / 255f, 4 / 255f);
    private static readonly Material pointMaterial = new(Material.Unlit) { Color = new Color(1, 0, 0) };

    /// <summary>The knife whose path is drawn. Set when the block is created.</summary>
    public KnifeFragment knifeFragment = null!;

    /// <summary>The object with the drawn line and points.</summary>
    [Stored] private SceneObject? drawLine;

    protected override void Start()
    {
        var path = knifeFragment.Path;
        path.OnValueChanged += _ => Draw(path.Value);
        Draw(path.Value);
    }

    private void Draw(BezierCurve curve)
    {
        DestroyNow(drawLine);
        drawLine = new SceneObject("Curve", Transform);
        drawLine.AddComponent<EditorGraphic>();
        drawLine.AddComponent<GameObjectEditorHandler>();
        drawLine.Transform.LocalPosition = Vector3.Up * Width;

        var line = drawLine.AddComponent<LineRenderer>();
        var points = curve.ApproximatePoints(Knife.StepsPerSegment, clean: true);
        line.Points = Array.ConvertAll(points, ToBlockSpace);
        line.InLocalSpace = true;
        line.Width = Width;
        line.Color = pathColor;
        foreach (var point in curve.Points)
        {
            var sphere = new SceneObject("Point", drawLine.Transform);
            sphere.Transform.LocalPosition = ToBlockSpace(point.Position);
            sphere.Transform.LocalScale = Vector3.One * (2 * Width);
            sphere.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Sphere;
            sphere.AddComponent<MeshRenderer>().SharedMaterial = pointMaterial;
        }

        // The curve lies in the XY plane, but the knife moves in the block's horizontal XZ plane.
        static Vector3 ToBlockSpace(Vector3 curvePoint) => curvePoint.FromXY().ToXZ();
    }

    protected override void OnDestroy() => DestroyLater(drawLine);
}
