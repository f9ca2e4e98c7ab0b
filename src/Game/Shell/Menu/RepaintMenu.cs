using Rollendra.Engine.Graphics;
using Rollendra.Game.Data;
using Rollendra.Game.Race;

namespace Rollendra.Game.Shell;

/// <summary>Paints the level behind the menu in the colours of the level with which the player goes on.</summary>
public sealed class RepaintMenu : Component
{
    private readonly Stack<(Material Material, Color Color, Texture? Texture)> before = [];

    protected override void Awake() => GameManager.Instance!.OnLevelOpened += Paint;

    /// <summary>Paints the materials before the level is built, since some blocks take their colours from them only once.</summary>
    private void Paint()
    {
        var game = GameManager.Instance!;
        if (!game.LevelData.SyncColor || FindModel() is not { } model) return;

        game.OnLevelLoadedAutoTrigger += _ => CameraManager.Instance!.Background = model.BackgroundColor;
        var own = game.LevelData.ResourceManager!.MaterialProvider.Materials;
        foreach (var wanted in model.ResourceManager!.MaterialProvider.Materials)
        {
            if (own.Find(material => material.Name.InvariantIgnore(wanted.Name)) is not { } material) continue;
            before.Push((material, material.Color, material.MainTexture));
            material.Color = wanted.Color;
            if (wanted.Name.Contains("floor", StringComparison.OrdinalIgnoreCase)) material.MainTexture = wanted.MainTexture;
        }
    }

    /// <summary>Restores the materials: they outlive the scene, and the editor must find them as their author made them.</summary>
    protected override void OnDestroy()
    {
        foreach (var (material, color, texture) in before)
        {
            material.Color = color;
            material.MainTexture = texture;
        }
    }

    private static Level? FindModel()
    {
        if (Context.Instance.LevelManager.Campaings.FirstOrDefault(campaign => campaign.Original) is not { } campaign) return null;
        return Context.Instance.GameProgressManager.For(campaign).ContinueLevel?.Level ?? campaign.ChapterLevels.LastOrDefault()?.Level;
    }
}
