using Rollendra.Engine.Audio;
using Rollendra.Engine.Graphics;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Blocks;
using Rollendra.Game.Templates;

namespace Rollendra.Game.Objects;

/// <summary>Throws back the balls that touch it, with a flash and a sound.</summary>
public abstract class Bumper : Component, IBlockLoaded
{
    private const float FlashTime = 0.5f, Volume = 0.75f;
    private const float MaxPush = 1000;
    private const int StarsPerHit = 10;

    /// <summary>Distance of the stars from the ball's center, towards the bumper.</summary>
    private const float StarDistance = 0.3f;

    public float maxForce = 16;
    public float minForce = 8;

    /// <summary>The push is the ball's speed times this, within the two limits above.</summary>
    public float bumperForce = 1.2f;

    /// <summary>Set by the template.</summary>
    public AudioClip? ContactAudioClip;
    public MeshRenderer? BumperRenderer;
    public Jiggle? recoil;
    public ParticleSystem? stars;

    private List<Material>? bumperMats;
    private Tween? flash;

    /// <summary>Paints the rubber parts in the level's accent colour, which marks everything that acts on marbles.</summary>
    public virtual void OnLoaded()
    {
        if (GetComponent<BlockContext>()?.ResourceManager?.MaterialProvider.GetMaterial("Accent") is not { } accent) return;
        var painted = BumperToys.Rubber.Copy();
        painted.Color = accent.Color;
        foreach (var renderer in GetComponentsInChildren<MeshRenderer>())
            renderer.SharedMaterials =
                Array.ConvertAll(renderer.SharedMaterials, material => material == BumperToys.Rubber ? painted : material);
    }

    protected override void Start() => bumperMats = PrepareFlashingMaterials();

    /// <summary>Must be called after the bumper's parts were replaced. The next flash then collects their materials.</summary>
    protected void ResetFlashingMaterials() => bumperMats = null;

    /// <summary>
    /// Collects the materials that flash and enables their emission. Searches from the outermost bumper down, because the round bumpers at
    /// the ends of a rail flash together with it.
    /// </summary>
    private List<Material> PrepareFlashingMaterials()
    {
        var outermost = Transform.GetParents(includeItself: true).Last(parent => parent.GetComponent<Bumper>() is not null);
        var flashing = new List<Material>();
        foreach (var renderer in outermost.GetComponentsInChildren<Renderer>())
        {
            // Reading Materials copies them, so leave out the renderers without any that flash.
            if (renderer.SharedMaterials.Any(Flashes)) flashing.AddRange(renderer.Materials.Where(Flashes));
        }

        foreach (var material in flashing)
        {
            if (material.IsKeywordEnabled("_EMISSION")) continue;

            // Black emission is invisible. Each flash brightens it for a moment.
            material.SetKeyword("_EMISSION", true);
            material.SetColor("_EmissionColor", Color.Black);
        }

        return flashing;

        static bool Flashes(Material? material) => material?.Name.Contains("bumper", StringComparison.OrdinalIgnoreCase) == true;
    }

    /// <summary>Pushes a ball away, with a flash, a sound and stars.</summary>
    /// <param name="force">The ball's speed. The faster the ball, the harder the push.</param>
    /// <param name="absolute">Whether the ball loses its previous motion first.</param>
    public void ricochet(Rigidbody otherRigidbody, Vector3 direction, float force, bool absolute)
    {
        Push(otherRigidbody, direction, force, absolute);
        Flash();
        if (ContactAudioClip != null) Utils.PlayEffect(ContactAudioClip!, Transform.Position, Volume);
        recoil?.Play(-direction);
        if (stars is null) return;
        stars.Transform.Position = otherRigidbody.Position - direction * StarDistance;
        stars.Emit(StarsPerHit);
    }

    protected void Push(Rigidbody ball, Vector3 direction, float ballSpeed, bool stopFirst)
    {
        if (stopFirst) ball.Velocity = ball.AngularVelocity = Vector3.Zero;

        // Math.Clamp would throw here if an author has set the minimum above the maximum.
        var wantedForce = bumperForce * ballSpeed;
        var push = wantedForce < minForce ? minForce : MathF.Min(wantedForce, maxForce);
        ball.AddForce(direction * Math.Clamp(push, -MaxPush, MaxPush), ForceMode.Impulse);
    }

    /// <summary>Pushes the ball horizontally away from each point of contact.</summary>
    protected void ThrowBack(Collision collision)
    {
        if (collision.Body is not { } ball || ball.GetComponent<GameEntity>() is null) return;
        for (var i = 0; i < collision.Contacts.Count; i++)
            ricochet(ball, -collision.Contacts[i].Normal.SetY(0).Normalized, ball.Velocity.Length, absolute: true);
    }

    protected static Rigidbody? BallOf(Collider collider) => collider.GetComponent<GameEntity>() is null ? null : collider.Body;

    private void Flash()
    {
        bumperMats ??= PrepareFlashingMaterials();
        Glow(1);
        flash ??= Tween.Run(faded => Glow(1 - faded), FlashTime).Eased(Ease.OutExpo).Keep().OwnedBy(this);
        flash.Restart();
    }

    private void Glow(float strength)
    {
        if (bumperMats is null) return;

        // The renderer squares colours. Without the root, the flash would fade too quickly to be seen.
        var glow = Color.Lerp(Color.Black, Color.White, MathF.Sqrt(MathF.Max(strength, 0)));
        foreach (var material in bumperMats) material.SetColor("_EmissionColor", glow);
    }
}
