using Rollendra.Engine.Graphics;
using Rollendra.Engine.Input;
using Rollendra.Engine.Physics;
using Rollendra.Engine.Tweens;
using Rollendra.Game.Data;
using Rollendra.Game.Input;
using Rollendra.Game.Objects;

namespace Rollendra.Game.Race;

/// <summary>Lets a player give up: the marble fades away and comes back at its last checkpoint.</summary>
public sealed class RestartLastCheckpoint : Component
{
    private const float FadeTime = 2;

    /// <summary>Set by the template.</summary>
    public GameEntity entity = null!;

    private readonly List<(Material Material, float Alpha)> faded = [];
    private InputPlayer? input;
    private Tween? fade;
    private bool restartInProgress;

    /// <summary>The slot of a computer player has keys too, but nobody may give up in its name.</summary>
    protected override void Start()
    {
        input = entity.Owner is { ActorType: not ActorType.CPU, Name: { } name } ? InputLibrary.GetPlayer(name) : null;
        Routines.Start(null, WatchKey());
    }

    /// <summary>
    /// Waits for the key with which a player gives up. Runs without an owner: a teleport may deactivate the marble for long, which ends the
    /// marble's own routines.
    /// </summary>
    private IEnumerator<Wait> WatchKey()
    {
        while (IsAlive)
        {
            // A marble that has fallen is on its way back already, and a key on a page or the loading screen is not meant for it.
            var mayGiveUp = !restartInProgress && entity.Alive && Clock.Scale > 0 && !Clock.IsHeld;
            if (mayGiveUp && input?.GetButtonDown(InputActions.RestartCheckpoint) == true) FadeAway();
            yield return Wait.NextFrame;
        }
    }

    private void FadeAway()
    {
        restartInProgress = true;
        foreach (var material in MaterialsOf(entity.Skin))
        {
            faded.Add((material, material.Color.a));
            material.SetupMaterialWithBlendMode(MaterialExtensions.Mode.Fade);
        }

        entity.QueueRevived(ComeBack);
        fade = faded.Select(entry => entry.Material).DOFade(0, FadeTime).OwnedBy(this).OnComplete(GiveUp);
    }

    /// <summary>Includes the outline round the marble, which has a material of its own.</summary>
    private static IEnumerable<Material> MaterialsOf(Skin? skin)
    {
        if (skin == null) return [];
        var renderers = skin!.Parts.SelectMany(part => part.GetComponentsInChildren<Renderer>(includeInactive: true));
        var materials = renderers.SelectMany(renderer => renderer.SharedMaterials);
        if (skin.outline != null) materials = materials.Append(skin.outline!.FillMaterial);
        return materials.Distinct().Where(material => material.HasProperty("_Color"));
    }

    private void GiveUp()
    {
        // The marble may have fallen while it faded; then it is on its way back already.
        if (!entity.Alive) return;
        GetComponent<Rigidbody>()!.IsKinematic = true;
        entity.Kill();
    }

    private void ComeBack()
    {
        fade?.Kill();
        foreach (var (material, alpha) in faded) material.Color = material.Color.WithAlpha(alpha);
        faded.Clear();
        GetComponent<Rigidbody>()!.IsKinematic = false;
        restartInProgress = false;
    }
}
