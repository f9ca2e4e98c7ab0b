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

/// <summary>
/// Edits the effects of a level, such as fog. They are disabled components of this object, and are shown in the same way as the components
/// of a block in the inspector.
/// </summary>
public sealed class LevelEffectsEditor : Component, IView
{
    private AttributeMode attributeMode = null!;

    /// <summary>For the name of each effect, a function that adds the effect to an object. Also used when a level is played.</summary>
    public static CaseInsensitiveDictionary<Func<SceneObject, Component>> Effectsatt { get; } = new()
    {
        ["playerlight"] = AutoBindFragment.FromDynamic<PlayerLightEffect>("playerlight"),
        ["lighting"] = AutoBindFragment.FromDynamic<LightingEffect>("lighting"),
        ["bloom"] = AutoBindFragment.FromDynamic<BloomEffect>("bloom"),
        ["camera"] = AutoBindFragment.FromDynamic<CameraEffect>("camera"),
        ["fog"] = AutoBindFragment.FromDynamic<FogEffect>("fog"),
    };

    /// <summary>The attributes of all effects, in the format in which the level's file contains them.</summary>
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
            EditorButton(GoogleIcons.add).Named("Add Effect").WithTooltip("Add an effect").WhenClicked(AskForEffect)));

    private async Task AskForEffect()
    {
        var effectNames = Effectsatt.Keys;
        var chosenName = await DialogUiManager.Instance.OptionsDialog(effectNames, GoogleIcons.layers, "Add Effect");
        if (chosenName is null || !IsAlive) return;
        AddEffect(chosenName);
        Inspect();

        // Scroll to the last row, which belongs to the new effect. The layout isn't updated until the next frame.
        After(Wait.NextFrame, () => GetComponentInParent<ScrollView>()?.Reveal(attributeMode.Rows[^1].Rect(), Space.Tiny));
    }

    /// <summary>Adds an effect and disables it. If it ran, it would change the fog and light of the editor's scene permanently.</summary>
    private Component AddEffect(string id) => Effectsatt[id](SceneObject).With(effect => effect.Enabled = false);
}
