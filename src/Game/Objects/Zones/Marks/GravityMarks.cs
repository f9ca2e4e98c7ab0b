using Rollendra.Engine.Graphics;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Glowing walls around the bottom of a gravity zone, which is the side towards which balls fall.</summary>
public sealed class GravityMarks : VolumeMarks
{
    private const float Height = 1.2f;

    /// <summary>How far the walls stand inside the zone. The zone often ends at a floor or a wall, which would show through.</summary>
    private const float Inset = Lift;

    [Stored] private MeshRenderer[] walls = [];

    protected override void MakeParts() => walls = [.. Enumerable.Range(0, 4).Select(_ => AddPartWithoutShadow("Light", LightCurtain))];

    private static Material LightCurtain => new(Material.LightCurtain, "Light Curtain") { Color = TemplateMaterials.Accent.Color };

    protected override void Fit(Vector3 size)
    {
        var width = size.x - 2 * Inset;
        var length = size.z - 2 * Inset;
        var height = MathF.Min(Height, size.y);
        ShowWall(walls[0], width, new Vector3(0, 0, length * -0.5f), angle: 0);
        ShowWall(walls[1], length, new Vector3(width * -0.5f, 0, 0), angle: 90);
        ShowWall(walls[2], width, new Vector3(0, 0, length * 0.5f), angle: 0);
        ShowWall(walls[3], length, new Vector3(width * 0.5f, 0, 0), angle: 90);

        void ShowWall(MeshRenderer wall, float wallLength, Vector3 position, float angle)
        {
            Show(wall, MarkMeshes.Wall(wallLength, height), position);
            wall.Transform.LocalEulerAngles = new Vector3(0, angle, 0);
            Glow(wall, strength: 0.6f);
        }
    }
}
