using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Lets a player restart at the last checkpoint. The ball fades out, dies and respawns there.</summary>
public sealed class RestartLastCheckpoint : Component
{
    private const float FadeTime = 2;

    /// <summary>Set by the template.</summary>
    public GameEntity entity = null!;

    private readonly List<(Material Material, float Alpha)> faded = [];
    private InputPlayer? input;
    private Tween? fade;
    private bool restartInProgress;

    protected override void Start()
    {
        // Ignore the restart key for computer players: their slot may still have keys assigned.
        input = entity.Owner is { ActorType: not ActorType.CPU, Name: { } name } ? InputLibrary.GetPlayer(name) : null;
        Routines.Start(null, WatchKey());
    }

    /// <summary>
    /// Waits for the restart key. The routine is started without an owner, because a teleport deactivates the ball, which would stop the
    /// ball's own routines.
    /// </summary>
    private IEnumerator<Wait> WatchKey()
    {
        while (IsAlive)
        {
            // Ignore the key if the ball is dead and will respawn anyway, and while the game is paused or the level is loading.
            var canRestart = !restartInProgress && entity.Alive && Clock.Scale > 0 && !Clock.IsHeld;
            if (canRestart && input?.GetButtonDown(InputActions.RestartCheckpoint) == true) FadeOutAndKill();
            yield return Wait.NextFrame;
        }
    }

    /// <summary>Fades the ball out and kills it. The race then revives it at its last checkpoint.</summary>
    private void FadeOutAndKill()
    {
        restartInProgress = true;
        foreach (var material in MaterialsOf(entity.Skin))
        {
            faded.Add((material, material.Color.a));
            material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);
        }

        entity.QueueRevived(Restore);
        fade = faded.Select(entry => entry.Material).DOFade(0, FadeTime).OwnedBy(this).OnComplete(Kill);
    }

    /// <summary>Returns the materials of the skin, including the outline around the ball.</summary>
    private static IEnumerable<Material> MaterialsOf(Skin? skin)
    {
        if (skin == null) return [];
        var renderers = skin!.Parts.SelectMany(part => part.GetComponentsInChildren<Renderer>(includeInactive: true));
        var materials = renderers.SelectMany(renderer => renderer.SharedMaterials);
        if (skin.outline != null) materials = materials.Append(skin.outline!.FillMaterial);
        return materials.Distinct().Where(material => material.HasProperty("_Color"));
    }

    private void Kill()
    {
        // The ball may have died while it faded out. Then it will respawn anyway.
        if (!entity.Alive) return;
        GetComponent<Rigidbody>()!.IsKinematic = true;
        entity.Kill();
    }

    /// <summary>Makes the ball visible again after it has respawned.</summary>
    private void Restore()
    {
        fade?.Kill();
        foreach (var (material, alpha) in faded) material.Color = material.Color.WithAlpha(alpha);
        faded.Clear();
        GetComponent<Rigidbody>()!.IsKinematic = false;
        restartInProgress = false;
    }
}
