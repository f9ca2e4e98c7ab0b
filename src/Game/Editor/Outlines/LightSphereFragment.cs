using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Shows in the level editor where a lamp is: a haze of its colour, as wide as its range.</summary>
public sealed class LightSphereFragment : EditorBlockFragment
{
    private const float Opacity = 0.2f;

    public Light light = null!;

    [Stored] private MeshRenderer? sphere;

    /// <summary>Makes the translucent sphere anew that shows where a lamp is.</summary>
    public override HashSet<string> Load(Dictionary<string, string> attributes)
    {
        DestroyNow(sphere?.SceneObject);
        var sphereObject = new SceneObject("Sphere", Transform);
        sphereObject.AddComponent<EditorGraphic>();
        sphereObject.AddComponent<MeshFilter>().SharedMesh = MeshShapes.Sphere;
        sphere = sphereObject.AddComponent<MeshRenderer>();
        sphere.ShadowCasting = ShadowCastingMode.Off;
        sphere.SharedMaterial = new Material();
        sphere.SharedMaterial.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);

        // Without writing depth, so that the lamp's arrow stays visible inside the sphere.
        sphere.SharedMaterial.SetFloat("_ZWrite", 0);
        Update();
        return [];
    }

    protected override void Update()
    {
        if (sphere is not { IsAlive: true }) return;
        sphere.Material!.Color = light.Color.WithAlpha(Opacity);
        sphere.Transform.LocalScale = Vector3.One * light.Range;
    }

    protected override void OnDestroy() => DestroyLater(sphere?.SceneObject);
}
