package com.dovrin.life;

import android.content.Intent;
import com.getcapacitor.BridgeActivity;
import com.getcapacitor.PluginHandle;
import ee.forgr.capacitor.social.login.GoogleProvider;
import ee.forgr.capacitor.social.login.ModifiedMainActivityForSocialLoginPlugin;
import ee.forgr.capacitor.social.login.SocialLoginPlugin;

public class MainActivity extends BridgeActivity implements ModifiedMainActivityForSocialLoginPlugin {

    /** This address carries the device code, and any app could claim its scheme. */
    @Override
    public void startActivity(Intent intent) {
        if ("zqtintercomapp".equals(intent.getScheme())) intent.setPackage("com.zqt.intercom");
        super.startActivity(intent);
    }

    /** Google sign-in needs the result of the screen on which the user allows access to the profile. */
    @Override
    public void onActivityResult(int requestCode, int resultCode, Intent data) {
        super.onActivityResult(requestCode, resultCode, data);
        if (requestCode < GoogleProvider.REQUEST_AUTHORIZE_GOOGLE_MIN) return;
        if (requestCode >= GoogleProvider.REQUEST_AUTHORIZE_GOOGLE_MAX) return;
        PluginHandle plugin = getBridge().getPlugin("SocialLogin");
        if (plugin != null) ((SocialLoginPlugin) plugin.getInstance()).handleGoogleLoginIntent(requestCode, data);
    }

    @Override
    public void IHaveModifiedTheMainActivityForTheUseWithSocialLoginPlugin() {}
}
