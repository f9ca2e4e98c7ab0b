using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Editor;

/// <summary>Draws a translucent sphere around a lamp in the level editor, in the lamp's colour and scaled with its range.</summary>
public sealed class LightSphereFragment : EditorBlockFragment
{
    private const float Opacity = 0.2f;

    public Light light = null!;

    [Stored] private MeshRenderer? sphere;

    /// <summary>Creates the sphere. This fragment has no attributes of its own, so it returns no keys.</summary>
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

        // Don't write depth: the lamp's arrow must stay visible inside the sphere.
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
