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
    private const float StrongestPush = 1000;

    public float maxForce = 16;
    public float minForce = 8;

    /// <summary>How much of a ball's speed it gives back.</summary>
    public float bumperForce = 1.2f;

    /// <summary>Set by the template.</summary>
    public AudioClip? ContactAudioClip;
    public MeshRenderer? BumperRenderer;
    public Jiggle? recoil;
    public ParticleSystem? stars;

    private List<Material>? bumperMats;
    private Tween? flash;

    /// <summary>Takes the colour that the level has for all that acts on marbles.</summary>
    public virtual void OnLoaded()
    {
        if (GetComponent<BlockContext>()?.ResourceManager?.MaterialProvider.GetMaterial("Accent") is not { } accent) return;
        var painted = BumperToys.Rubber.Copy();
        painted.Color = accent.Color;
        foreach (var renderer in GetComponentsInChildren<MeshRenderer>())
            renderer.SharedMaterials = Array.ConvertAll(renderer.SharedMaterials, shown => shown == BumperToys.Rubber ? painted : shown);
    }

    protected override void Start() => bumperMats = FindFlashing();

    /// <summary>For a bumper whose parts were replaced.</summary>
    protected void ForgetMaterials() => bumperMats = null;

    /// <summary>Its own and those of the bumpers that it is a part of.</summary>
    private List<Material> FindFlashing()
    {
        var whole = Transform.GetParents(includeItself: true).Last(parent => parent.GetComponent<Bumper>() is not null);
        var found = whole.GetComponentsInChildren<Renderer>()
            .Where(renderer => renderer.SharedMaterials.Any(Flashes)).SelectMany(renderer => renderer.Materials).Where(Flashes).ToList();
        foreach (var material in found.Where(material => !material.IsKeywordEnabled("_EMISSION")))
        {
            material.SetKeyword("_EMISSION", true);
            material.SetColor("_EmissionColor", Color.Black);
        }

        return found;

        static bool Flashes(Material? material) => material?.Name.Contains("bumper", StringComparison.OrdinalIgnoreCase) == true;
    }

    /// <param name="absolute">The ball loses the motion that it had.</param>
    public void ricochet(Rigidbody otherRigidbody, Vector3 direction, float force, bool absolute)
    {
        Push(otherRigidbody, direction, force, absolute);
        Flash();
        if (ContactAudioClip != null) Utils.PlayEffect(ContactAudioClip!, Transform.Position, Volume);
        recoil?.Play(-direction);
        if (stars is null) return;
        stars.Transform.Position = otherRigidbody.Position - direction * 0.3f;
        stars.Emit(10);
    }

    protected void Push(Rigidbody ball, Vector3 direction, float force, bool absolute)
    {
        if (absolute) ball.Velocity = ball.AngularVelocity = Vector3.Zero;

        // Authors may well set the least push above the greatest.
        var wanted = bumperForce * force;
        var size = wanted < minForce ? minForce : MathF.Min(wanted, maxForce);
        ball.AddForce(direction * Math.Clamp(size, -StrongestPush, StrongestPush), ForceMode.Impulse);
    }

    /// <summary>What solid bumpers do: straight away from each point of contact, level with the ground.</summary>
    protected void ThrowBack(Collision collision)
    {
        if (collision.Body is not { } ball || ball.GetComponent<GameEntity>() is null) return;
        for (var i = 0; i < collision.Contacts.Count; i++)
            ricochet(ball, -collision.Contacts[i].Normal.SetY(0).Normalized, ball.Velocity.Length, absolute: true);
    }

    protected static Rigidbody? BallOf(Collider collider) => collider.GetComponent<GameEntity>() is null ? null : collider.Body;

    private void Flash()
    {
        bumperMats ??= FindFlashing();
        Glow(1);
        flash ??= Tween.Run(faded => Glow(1 - faded), FlashTime).Eased(Ease.OutExpo).Keep().For(this);
        flash.Restart();
    }

    private void Glow(float strength)
    {
        if (bumperMats is null) return;

        // Colours are squared before they become light: without the root the flash would be over before anybody saw it.
        var glow = Color.Lerp(Color.Black, Color.White, MathF.Sqrt(MathF.Max(strength, 0)));
        foreach (var material in bumperMats) material.SetColor("_EmissionColor", glow);
    }
}
