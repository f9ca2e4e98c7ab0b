using Rollendra.Engine.Physics;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

/// <summary>Offers to play the level from the point of the track that was clicked with the right button.</summary>
public sealed class ContextMenu : Component
{
    private const string StartHere = "Start From Here";

    protected override void Start() => BuilderManager.Instance.tools.SecondaryClicked += position => OnMouseClick(position).Forget();

    /// <summary>Offers to try the level from the clicked point on.</summary>
    /// <param name="position">In window coordinates.</param>
    public async Task OnMouseClick(Vector2 position)
    {
        var builder = BuilderManager.Instance;
        var ray = builder.tools.Camera.Ray(position);
        var isOnTrack = Casts.Ray(ray.origin, ray.direction, out var hit);
        if (!isOnTrack || !builder.IsInLevel) return;

        var chosen = await DialogUiManager.Instance.ContextDialog([StartHere], position: position);
        if (chosen is not null) builder.WarnSave(() => BuilderUi.PlayeLevel(builder.ReturnToLevel(hit.Point)));
    }
}
