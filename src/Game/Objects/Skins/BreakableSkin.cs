/*
 * Swaps the intact mesh for a shard object when the ball breaks, and shows the mesh again on
 * revival. The shards are prepared on attachment, for the ball's scale at that moment, and receive
 * the ball's velocities when it breaks.
 */
using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;

namespace Rollendra.Game.Objects;

/// <summary>Shatters into pieces when its ball breaks.</summary>
public class BreakableSkin : Skin
{
    public Renderer meshRenderer = null!;

    /// <summary>The template of the shards into which the marble breaks.</summary>
    public string brokenBallPrefab = "";
    public AudioClip? contactSound;
    public AudioClip? dizzySound;

    protected override void OnAttached()
    {
        meshRenderer.Enabled = true;
        Shatter.Prepare(brokenBallPrefab, Player!.Transform.LocalScale);
    }

    protected override void OnBallBreaks(Vector3 force)
    {
        // Hidden, not destroyed: ShatterBall still receives this renderer below, and
        // OnEntityRevived turns it back on.
        meshRenderer.Enabled = false;
        var ball = Player!.GetComponent<Rigidbody>()!;
        var shards = TemplateRegistry.Create(brokenBallPrefab).GetComponent<Shatter>()!;
        shards.ShatterBall(force, meshRenderer, ball.Velocity, ball.AngularVelocity);
    }

    protected override void OnBallHit(Vector3 normal, float power) => PlayContact(contactSound, dizzySound, power, power * 0.5f);

    protected override void OnEntityRevived() => meshRenderer.Enabled = true;
}
