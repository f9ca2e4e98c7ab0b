using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>A curtain of light round that side of a gravity zone towards which balls fall.</summary>
public sealed class GravityMarks : VolumeMarks
{
    private const float Height = 1.2f;

    [Stored] private MeshRenderer[] walls = [];

    protected override void MakeParts() => walls = [.. Enumerable.Range(0, 4).Select(_ => AddLight("Light", LightCurtain))];

    private static Material LightCurtain => new(Material.LightCurtain, "Light Curtain") { Color = TemplateMaterials.Accent.Color };

    protected override void Fit(Vector3 size)
    {
        // The light stands a little inside the zone. The zone often ends at a floor or a wall, which would otherwise show through.
        var (x, z) = (size.x - 2 * Lift, size.z - 2 * Lift);
        var height = MathF.Min(Height, size.y);
        for (var i = 0; i < walls.Length; i++)
        {
            var isSide = i % 2 == 1;
            var end = i < 2 ? -0.5f : 0.5f;
            var (width, place) = isSide ? (z, new Vector3(x * end, 0, 0)) : (x, new Vector3(0, 0, z * end));
            Show(walls[i], MarkMeshes.Wall(width, height), place);
            walls[i].Transform.LocalEulerAngles = new Vector3(0, isSide ? 90 : 0, 0);
            Glow(walls[i], 0.6f);
        }
    }
}
