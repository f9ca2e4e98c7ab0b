namespace Rollendra.Game.Objects;

/// <summary>Makes all steps of a secret path solid while a ball is on any of them, and otherwise only the first.</summary>
public sealed class SecretPathBlockManager : Component
{
    private readonly HashSet<SecretPathBlock> touchingTriggers = [];

    /// <summary>Prepares the steps, and listens for balls that enter and leave them.</summary>
    public void Setup(List<SecretPathBlock> blocks)
    {
        foreach (var block in blocks)
        {
            block.Enabled = true;
            block.Enter += entered =>
            {
                touchingTriggers.Add(entered);
                UpdateTriggers(blocks);
            };
            block.Exit += left =>
            {
                touchingTriggers.Remove(left);
                UpdateTriggers(blocks);
            };
            block.Setup();
        }

        UpdateTriggers(blocks);
    }

    public void UpdateTriggers(List<SecretPathBlock> blocks)
    {
        for (var i = 0; i < blocks.Count; i++) blocks[i].Active = i == 0 || touchingTriggers.Count > 0;
    }
}
