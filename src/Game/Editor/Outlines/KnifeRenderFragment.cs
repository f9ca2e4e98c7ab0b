using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Editor;

/// <summary>Shows in the level editor the path of a knife and the points that shape it.</summary>
public sealed class KnifeRenderFragment : EditorBlockFragment
{
    private const float Width = 0.1f;

    private static readonly Color pathColor = new(1, 235 / 255f, 4 / 255f);
    private static readonly Material pointMaterial = new(Material.Unlit) { Color = new Color(1, 0, 0) };

    /// <summary>Set by the template.</summary>
    public KnifeFragment knifeFragment = null!;

    [Stored] private SceneObject? drawLine;

    protected override void Start()
    {
        var path = knifeFragment.Path;
        path.OnValueChanged += _ => Draw(path.Value);
        Draw(path.Value);
    }

    /// <summary>Shows the path of the knife as a line with a bead at each point.</summary>
    private void Draw(BezierCurve curve)
    {
        DestroyNow(drawLine);
        drawLine = new SceneObject("Curve", Transform);
        drawLine.AddComponent<EditorGraphic>();
        drawLine.AddComponent<GameObjectEditorHandler>();
        drawLine.Transform.LocalPosition = Vector3.Up * Width;

        var line = drawLine.AddComponent<LineRenderer>();
        var points = curve.ApproximatePoints(Knife.StepsPerSegment, clean: true);
        line.Points = Array.ConvertAll(points, point => point.FromXY().ToXZ());
        line.InLocalSpace = true;
        line.Width = Width;
        line.Color = pathColor;
        foreach (var point in curve.Points)
        {
            var bead = new SceneObject("Point", drawLine.Transform);
            bead.Transform.LocalPosition = point.Position.FromXY().ToXZ();
            bead.Transform.LocalScale = Vector3.One * (2 * Width);
            bead.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Sphere;
            bead.AddComponent<MeshRenderer>().SharedMaterial = pointMaterial;
        }
    }

    protected override void OnDestroy() => DestroyLater(drawLine);
}
