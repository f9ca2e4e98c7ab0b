using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Sets a level's sun and its ambient light.</summary>
public sealed class LightingEffect : AtmosphereEffect
{
    [BuilderField][field: Stored] public Color Ambient { get; set; } = Color.Rgb(0xE8EAEA);

    [BuilderField][field: Stored] public Vector3 LightRotation { get; set; } = new(35, -67.5f, 0);

    [BuilderField][field: Stored] public Color LightColor { get; set; } = Color.Rgb(0x7A7A7A);

    [BuilderField][field: Stored] public float LightIntesity { get; set; } = 1;

    protected override void Apply()
    {
        Atmosphere.AmbientLight = Ambient;
        var sun = SceneManager.FindAll<Light>().Find(light => light is { Running: true, Type: Engine.Graphics.LightType.Directional });
        if (sun is null) return;

        sun.Transform.Rotation = Quaternion.Euler(LightRotation);
        sun.Color = LightColor;
        sun.Intensity = LightIntesity;

        // Gather the static geometry again, because its soft shadows were baked for the sun's old direction.
        if (LevelStage.IsActive) LevelStage.Build(LevelStage.IsEdited);
    }
}
