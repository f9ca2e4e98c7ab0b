using Rollendra.Engine.Graphics;

namespace Rollendra.Game.Objects;

/// <summary>Draws a rainbow behind itself.</summary>
public sealed class RainbowSkin : Skin
{
    private const int DeathDots = 60;

    public Renderer ball = null!;
    public TrailRenderer trail = null!;
    public ParticleSystem dotsParticles = null!;
    public ParticleSystem deathParticles = null!;

    protected override void OnBallBreaks(Vector3 force)
    {
        ball.Enabled = trail.Enabled = false;
        dotsParticles.Stop();
        deathParticles.Emit(DeathDots);
    }

    protected override void OnEntityRevived()
    {
        ball.Enabled = trail.Enabled = true;
        dotsParticles.Play();

        // Move to the ball and clear the trail. Otherwise, the rainbow would stretch here from where the ball was lost.
        Follow();
        trail.Clear();
    }
}
