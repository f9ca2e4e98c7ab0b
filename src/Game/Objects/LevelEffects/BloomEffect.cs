/*
 * Copies the level's stored glow settings to the Bloom component of each player's camera when
 * LevelBehavior calls OnStart, after the players are placed.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;

namespace Rollendra.Game.Objects;

/// <summary>Makes bright things glow beyond their edges.</summary>
public sealed class BloomEffect : LevelBehavior
{
    [BuilderField][field: Stored] public float Spread { get; set; } = 2.5f;

    [BuilderField][field: Stored] public float Intensity { get; set; } = 0.5f;

    [BuilderField][field: Stored] public float Threashold { get; set; } = 0.5f;

    protected override void OnStart()
    {
        foreach (var camera in Views)
        {
            // Reuses a Bloom that the camera already has, so its values are overwritten instead of
            // a second one being added.
            var bloom = camera.SceneObject.GetOrAddComponent<Bloom>();
            bloom.Spread = Spread;
            bloom.Intensity = Intensity;
            bloom.Threshold = Threashold;
        }
    }
}
