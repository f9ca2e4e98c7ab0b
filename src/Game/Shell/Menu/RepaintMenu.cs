using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Paints the level behind the menu in the colours of the level with which the player goes on.</summary>
public sealed class RepaintMenu : Component
{
    private readonly Stack<(Material Material, Color Color, Texture? Texture)> originals = [];

    protected override void Awake() => GameManager.Instance!.OnLevelOpened += Paint;

    /// <summary>Paints the materials before the level is built, since some blocks take their colours from them only once.</summary>
    private void Paint()
    {
        var game = GameManager.Instance!;
        if (!game.LevelData.SyncColor || FindModelLevel() is not { } modelLevel) return;

        game.OnLevelLoadedAutoTrigger += _ => CameraManager.Instance!.Background = modelLevel.BackgroundColor;
        var menuMaterials = game.LevelData.ResourceManager!.MaterialProvider.Materials;
        foreach (var model in modelLevel.ResourceManager!.MaterialProvider.Materials)
        {
            if (menuMaterials.Find(material => material.Name.InvariantIgnore(model.Name)) is not { } painted) continue;
            originals.Push((painted, painted.Color, painted.MainTexture));
            painted.Color = model.Color;
            if (model.Name.Contains("floor", StringComparison.OrdinalIgnoreCase)) painted.MainTexture = model.MainTexture;
        }
    }

    /// <summary>Restores the materials: they outlive the scene, and the editor must find them as their author made them.</summary>
    protected override void OnDestroy()
    {
        foreach (var (material, color, texture) in originals)
        {
            material.Color = color;
            material.MainTexture = texture;
        }
    }

    /// <summary>The next level of the game's own campaign, or its last one if all are finished.</summary>
    private static Level? FindModelLevel()
    {
        if (Context.Instance.LevelManager.Campaings.FirstOrDefault(campaign => campaign.Original) is not { } campaign) return null;
        return Context.Instance.GameProgressManager.For(campaign).ContinueLevel?.Level ?? campaign.ChapterLevels.LastOrDefault()?.Level;
    }
}
