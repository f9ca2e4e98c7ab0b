using Rollendra.Game.Blocks;
using Rollendra.Game.Dialogs;
using Rollendra.Game.Ui;
using Binding = Rollendra.Game.Blocks.AdapterBindings.Binding;
using CompositeBinding = Rollendra.Game.Blocks.AdapterBindings.CompositeBinding;

namespace Rollendra.Game.Inspector;

/// <summary>The dialogs in which an author chooses the attributes of inner blocks that a group exposes as its own.</summary>
public static class BindingEditor
{
    private const int Width = 1200;
    private const int PickerHeight = 800;
    private const int IdDigits = 8;

    private static DialogUiManager Dialogs => DialogUiManager.Instance;

    /// <summary>
    /// Edits the composite bindings of a group: attributes that each set one or more attributes of inner blocks. Returns the given bindings
    /// if the author cancels.
    /// </summary>
    public static async Task<AdapterBindings> Edit(SceneObject target, Func<ListEditor> listEditorPrefab, AdapterBindings bindings)
    {
        var editor = listEditorPrefab().As<CompositeBinding>();

        // Leave out the entry without an id and bindings that appears when an empty list is saved and loaded.
        editor.List.Value = bindings.CompositeBindings.Where(static composite => composite.Id is not null || composite.Bindings.Count > 0);

        // The dialogs call add or replace with the new entry, unless the author cancels.
        editor.OnCreateEvent += add => CreateComposite(target, bindings.CompositeBindings.Concat(editor.List.Value), add).Forget();
        editor.OnEditEvent += (composite, replace) => EditComposite(target, listEditorPrefab, composite, replace).Forget();
        return await Confirm(editor.Backing) ? new AdapterBindings { CompositeBindings = [.. editor.List.Value] } : bindings;
    }

    /// <summary>Asks for an attribute of the object or of an object below it. Returns null if the author cancels.</summary>
    /// <param name="type">The type that the attribute's value must have; null for any type.</param>
    public static async Task<(Binding Binding, IBlockAttribute Attribute)?> SelectBinding(SceneObject target, Type? type)
    {
        // Blocks have the same ids in all copies of an inner group. One binding therefore applies to all copies, and is offered only once.
        var offered = Candidates(target).Where(candidate => type is null || candidate.ValueType == type)
            .DistinctBy(static candidate => (candidate.Binding.Guid, candidate.Binding.AttributeId));
        var picked = await Dialogs.OptionsDialog(
            offered, GoogleIcons.link, "Attribute", static candidate => candidate.Text, Width, PickerHeight, scroll: true);
        return picked is null ? null : (picked.Binding, picked.Attribute);
    }

    /// <summary>The type of the bound value; null if the binding's block or attribute doesn't exist.</summary>
    public static Type? BindingType(SceneObject target, Binding binding) => Find(target, binding)?.ValueType;

    private static Task<bool> Confirm(ListEditor editor) =>
        Dialogs.BuilderYesNoAsync(GoogleIcons.link, "Bindings", null, editor.Transform, width: Width);

    /// <summary>Lets the author choose an attribute, and the name under which the group exposes it.</summary>
    private static async Task CreateComposite(SceneObject target, IEnumerable<CompositeBinding> existing, Action<CompositeBinding> add)
    {
        var id = Utils.GetUniqueHexNumber([.. existing.Select(composite => composite.Id ?? "")], IdDigits);
        var picked = await SelectBinding(target, null);
        if (picked is null) return;

        var (binding, attribute) = picked.Value;
        var name = await Dialogs.TextAsync(GoogleIcons.save, "Attribute Name", attribute.Name);
        add(new CompositeBinding { Id = id, Name = name, Bindings = [binding] });
    }

    /// <summary>Lets the author choose which attributes of inner blocks are set by one attribute of the group.</summary>
    private static async Task EditComposite(
        SceneObject target, Func<ListEditor> listEditorPrefab, CompositeBinding composite, Action<CompositeBinding> replace)
    {
        var editor = listEditorPrefab().As<Binding>();
        editor.Backing.Format = item => Find(target, (Binding)item!)?.Text ?? $"{item}";
        editor.List.Value = composite.Bindings;
        editor.OnCreateEvent += add => AddBinding(target, editor.List.Value, add).Forget();
        if (await Confirm(editor.Backing))
            replace(new CompositeBinding { Id = composite.Id, Name = composite.Name, Bindings = [.. editor.List.Value] });
    }

    /// <summary>Asks for another inner attribute. It gets the same value as the existing ones, so it must have the same type.</summary>
    private static async Task AddBinding(SceneObject target, IEnumerable<Binding> existing, Action<Binding> add)
    {
        var type = existing.Select(binding => BindingType(target, binding)).FirstOrDefault(found => found is not null);
        var picked = await SelectBinding(target, type);
        if (picked is not null) add(picked.Value.Binding);
    }

    private static Candidate? Find(SceneObject target, Binding binding) => Candidates(target)
        .FirstOrDefault(candidate => candidate.Binding.Guid == binding.Guid && candidate.Binding.AttributeId == binding.AttributeId);

    /// <summary>Returns all attributes that can be bound, of the object itself and of the objects below it.</summary>
    private static IEnumerable<Candidate> Candidates(SceneObject target) =>
        from fragment in target.GetComponentsInChildren<BlockFragment>()
        where fragment is not ExposeFragment
        let guid = ExposeFragment.BindingGuidOf(fragment.SceneObject, target)
        where guid is not null
        from entry in fragment.ListAttributes()
        where !entry.Value.ReadOnly
        select new Candidate(
            new Binding { Guid = guid, AttributeId = entry.Key }, entry.Value,
            $"{fragment.SceneObject.Name} - {fragment.Name} - {entry.Value.Name}");

    private sealed record Candidate(Binding Binding, IBlockAttribute Attribute, string Text)
    {
        public Type ValueType => Attribute.GetType().GenericTypeArguments[0];
    }
}
