using Rollendra.Engine.Ui;
using Rollendra.Game.Blocks;
using Rollendra.Game.Data;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Inspector;
using Rollendra.Game.Objects;
using Rollendra.Game.Ui;
using static Rollendra.Game.Editor.FormParts;
using static Rollendra.Game.Ui.Widgets;

namespace Rollendra.Game.Editor;

/// <summary>Shows a level's effects as the inspector shows a block. The effects are disabled components of this object.</summary>
public sealed class LevelEffectsEditor : Component, IView
{
    private AttributeMode attributeMode = null!;

    /// <summary>The function that adds each effect, by the effect's name. Also used when a level is played.</summary>
    public static CaseInsensitiveDictionary<Func<SceneObject, Component>> Effectsatt { get; } = new()
    {
        ["playerlight"] = AutoBindFragment.FromDynamic<PlayerLightEffect>("playerlight"),
        ["lighting"] = AutoBindFragment.FromDynamic<LightingEffect>("lighting"),
        ["bloom"] = AutoBindFragment.FromDynamic<BloomEffect>("bloom"),
        ["camera"] = AutoBindFragment.FromDynamic<CameraEffect>("camera"),
        ["fog"] = AutoBindFragment.FromDynamic<FogEffect>("fog"),
    };

    /// <summary>As a level stores them.</summary>
    public Dictionary<string, string> Effects
    {
        get
        {
            var effects = new Dictionary<string, string>();
            foreach (var fragment in SceneObject.GetComponents<IBlockFragment>()) fragment.Save(effects);
            return effects;
        }
    }

    public void Setup(Level level)
    {
        var factories = new CaseInsensitiveDictionary<Func<SceneObject, Component>>();
        foreach (var id in Effectsatt.Keys) factories[id] = _ => AddEffect(id);
        LevelDeserializer.LoadWithDynamic(SceneObject, Migrate.MigrateAttributes(level.Effects), factories, BuilderManager.Instance.Logger);
        Inspect();
    }

    public void Inspect() => attributeMode.Inspect(SceneObject, Inspect);

    void IView.Build() => this.AsColumn(gap: 0,
        FormSection("EFFECTS", attributeMode = View<AttributeMode>(),
            WorkButton(GoogleIcons.add).Named("Add Effect").WithTooltip("Add an effect").WhenClicked(AskForEffect)));

    private async Task AskForEffect()
    {
        var id = await DialogUiManager.Instance.OptionsDialog(Effectsatt.Keys, GoogleIcons.layers, "Add Effect");
        if (id is null || !IsAlive) return;
        AddEffect(id);
        Inspect();

        // The new effect may lie below the dialog's lower edge. The dialog only gets its new size in the next frame.
        After(Wait.NextFrame, () => GetComponentInParent<ScrollView>()?.Reveal(attributeMode.Rows[^1].Rect(), Space.Tiny));
    }

    /// <summary>Disables the new effect, because it would otherwise change the editor's own fog and light for good.</summary>
    private Component AddEffect(string id) => Effectsatt[id](SceneObject).With(effect => effect.Enabled = false);
}
