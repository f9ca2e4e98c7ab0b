using Rollendra.Engine.Physics;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

/// <summary>Offers to play the level from the point of the track that was clicked with the right button.</summary>
public sealed class ContextMenu : Component
{
    private const string StartHere = "Start From Here";

    protected override void Start() => BuilderManager.Instance.tools.SecondaryClicked += place => OnMouseClick(place).Forget();

    /// <param name="place">In window coordinates.</param>
    public async Task OnMouseClick(Vector2 place)
    {
        var builder = BuilderManager.Instance;
        var ray = builder.tools.Camera.Ray(place);
        if (!Casts.Ray(ray.origin, ray.direction, out var hit) || !builder.IsInLevel) return;
        if (await DialogUiManager.Instance.ContextDialog([StartHere], position: place) is null) return;

        builder.WarnSave(() => BuilderUi.PlayeLevel(builder.ReturnToLevel(hit.Point)));
    }
}
