using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>A dark hole with a swirl that turns inwards, and light that rises from its edge.</summary>
public sealed class TeleportMarks : VolumeMarks
{
    private const float TurnsPerSecond = 0.6f;

    [Stored] private MeshRenderer hole = null!;
    [Stored] private MeshRenderer swirl = null!;
    [Stored] private MeshRenderer rim = null!;
    [Stored] private MeshRenderer light = null!;

    protected override void MakeParts()
    {
        hole = AddPartWithoutShadow("Hole", TemplateMaterials.Medium);
        swirl = AddPartWithoutShadow("Swirl", TemplateMaterials.Accent);
        rim = AddPartWithoutShadow("Rim", TemplateMaterials.Mark);
        light = AddPartWithoutShadow("Light", new Material(Material.LightCurtain, "Light Curtain"));

        // The hole may be stretched into an ellipse. As its child, the rotating swirl always fills that ellipse.
        swirl.Transform.SetParent(hole.Transform, keepWorld: false);
        var turning = swirl.SceneObject.AddComponent<RotateAround>();
        turning.Axis = Vector3.Up;
        turning.Speed = TurnsPerSecond * 360;
    }

    protected override void Fit(Vector3 size)
    {
        // All radii are relative to the hole. The swirl needs no scale, because it is a child of the hole.
        var scale = new Vector3(size.x, 1, size.z);
        Show(hole, MarkMeshes.Ring(inner: 0, outer: 1), new Vector3(0, Lift, 0), scale);
        Show(swirl, MarkMeshes.Swirl(arms: 3, radius: 0.98f), new Vector3(0, Lift, 0));
        Show(rim, MarkMeshes.Ring(inner: 0.98f, outer: 1.14f), new Vector3(0, 2 * Lift, 0), scale);
        Show(light, MarkMeshes.Column(radius: 1.06f, height: 1.3f), new Vector3(0, 2 * Lift, 0), scale);
        Glow(light, strength: 0.5f);
    }
}
