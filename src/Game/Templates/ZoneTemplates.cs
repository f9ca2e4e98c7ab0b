using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Templates;

/// <summary>What acts on the marbles that come near: it pushes them, carries them off, or changes how they roll.</summary>
internal static class ZoneTemplates
{
    private static readonly (string Id, Func<string, SceneObject> Build)[] all =
    [
        ("SpeedStrip", SpeedStrip),
    ];

    public static void Register()
    {
        foreach (var (id, build) in all) TemplateRegistry.Register($"Static/{id}", () => build(id));
    }

    /// <summary>Lies like a block: its corner is the origin, and it reaches to the right and back.</summary>
    private static SceneObject SpeedStrip(string id)
    {
        var made = BlockTemplate.Make(id, "Track", "Speed Strip");
        var volume = made.AddComponent<BoxCollider>();
        (volume.IsTrigger, volume.Center, volume.Size) = (true, new Vector3(0.5f, 0.25f, -0.5f), new Vector3(1, 0.5f, 1));

        var material = new Material(Material.SpeedStrip, "Speed Strip");
        material.SetColor("_PrimaryColor", TemplateMaterials.Accent.Color);
        material.SetColor("_SecondaryColor", TemplateMaterials.Medium.Color);
        var zone = made.AddComponent<SpeedUpZone>();
        (zone.mf, zone.material) = (made.AddComponent<MeshFilter>(), material);
        var renderer = made.AddComponent<MeshRenderer>();
        (renderer.SharedMaterial, renderer.ShadowCasting) = (material, ShadowCastingMode.Off);
        made.AddComponent<SpeedUpZoneFragment>();
        return made;
    }
}
