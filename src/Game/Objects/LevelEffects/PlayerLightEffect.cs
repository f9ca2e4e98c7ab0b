/*
 * Keeps one lamp for each ball in play, using the light settings stored in the level. OnStart,
 * which LevelBehavior calls once the players are placed, subscribes to player changes, and from
 * then on each change creates or destroys a lamp. The settings are read when a lamp is made, so
 * changing them later doesn't affect existing lamps.
 */
using Rollendra.Engine.Graphics;
using Rollendra.Game.Blocks;
using Rollendra.Game.Race;

namespace Rollendra.Game.Objects;

/// <summary>Gives every player a lamp that travels with the ball.</summary>
public sealed class PlayerLightEffect : LevelBehavior
{
    [BuilderField][field: Stored] public LightType Type { get; set; } = LightType.Spot;

    [BuilderField][field: Stored] public Vector3 PositionOffset { get; set; } = new(0, 6, 0);

    [BuilderField][field: Stored] public bool SyncPosition { get; set; } = true;

    [BuilderField][field: Stored] public Vector3 RotationOffset { get; set; } = new(90, 0, 0);

    [BuilderField][field: Stored] public bool SyncRotation { get; set; }

    [BuilderField][field: Stored] public float Range { get; set; } = 13;

    [BuilderField][field: Stored] public float SpotAngle { get; set; } = 66.6f;

    [BuilderField][field: Stored] public Color Color { get; set; } = Color.Rgb(0xFFDD5A);

    [BuilderField][field: Stored] public float Intensity { get; set; } = 2.5f;

    /// <summary>
    /// Starts as None, the enum's first member.
    /// </summary>
    [BuilderField][field: Stored] public ShadowType Shadows { get; set; }

    /// <summary>
    /// Finds the lamp again when its ball leaves play.
    /// </summary>
    private readonly Dictionary<GameEntity, SceneObject> lamps = [];

    protected override void OnStart() => GameManager.Instance!.GameplayManager!.OnPlayersChanged += change =>
    {
        // A ball that leaves play without having a lamp is ignored, because Remove then returns
        // false.
        if (change.InPlay) lamps[change.Ball] = MakeLight(change.Ball);
        else if (lamps.Remove(change.Ball, out var lamp)) DestroyLater(lamp);
    };

    private SceneObject MakeLight(GameEntity ball)
    {
        var lamp = new SceneObject($"{ball.Owner.Slot} Light");
        lamp.Transform.LocalPosition = PositionOffset;
        lamp.Transform.LocalRotation = Quaternion.Euler(RotationOffset);
        // With both sync options off, the lamp gets no SyncTransform and stays where the two
        // offsets put it.
        if (SyncPosition || SyncRotation) Follow(lamp, ball.Transform);

        var light = lamp.AddComponent<Light>();
        // ToEngine throws for a value that is not a named member of the enum.
        light.Type = Type.ToEngine();
        light.Shadows = Shadows.ToEngine();
        light.Range = Range;
        light.SpotAngle = SpotAngle;
        light.Color = Color;
        light.Intensity = Intensity;
        return lamp;
    }

    private void Follow(SceneObject lamp, Transform ball)
    {
        var sync = lamp.AddComponent<SyncTransform>();
        sync.syncPosition = SyncPosition;
        sync.syncRotation = SyncRotation;
        sync.PositionOffset = PositionOffset;
        sync.RotationOffset = RotationOffset;
        sync.Target = ball;
    }
}
