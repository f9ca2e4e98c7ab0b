using Rollendra.Engine.Physics;
using Rollendra.Game.Dialogs;

namespace Rollendra.Game.Editor;

/// <summary>The scene view's context menu: lets the user play the level from the point that was right-clicked.</summary>
public sealed class ContextMenu : Component
{
    private const string StartHere = "Start From Here";

    protected override void Start() => BuilderManager.Instance.tools.SecondaryClicked += position => OnMouseClick(position).Forget();

    /// <summary>Shows the menu if a block was clicked, and if the open section is part of the level.</summary>
    /// <param name="position">Mouse position in window coordinates.</param>
    public async Task OnMouseClick(Vector2 position)
    {
        var builder = BuilderManager.Instance;
        var ray = builder.tools.Camera.Ray(position);
        var hasHitBlock = Casts.Ray(ray.origin, ray.direction, out var hit);
        if (!hasHitBlock || !builder.IsInLevel) return;

        var chosen = await DialogUiManager.Instance.ContextDialog([StartHere], position: position);
        if (chosen is null) return;

        builder.WarnSave(() =>
        {
            var startPosition = builder.ReturnToLevel(hit.Point);
            BuilderUi.PlayeLevel(startPosition);
        });
    }
}
